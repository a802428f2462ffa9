/** The other member of a call. */
export interface CallPeer {
  uid: number
  avatar: string
  nickname: string
  /** the id under which the call's service knows the member, or the socket where there is none */
  userID?: string
}

export interface RtcInfo {
  mode: string
  /** the installation's account with the call service; without one phones connect directly */
  sdkAppId?: number
  userId: string
  userSig: string
  type: number
  iceServers?: RTCIceServer[]
}

/** What the server answers when a call page opens. */
export interface CallRoomInfo {
  title: string
  /** the member's part: "call" for the caller */
  frompage?: string
  roomid: number
  rtcinfo: RtcInfo
  userinfo: CallPeer
  releasedate: number
}
