/** The other member of a call. */
export interface CallPeer {
  uid: number
  avatar: string
  nickname: string
  /** the member's id at the call service, or on the socket without one */
  userID?: string
}

export interface RtcInfo {
  mode: string
  /** the installation's account with the call service; without one, phones connect directly */
  sdkAppId?: number
  userId: string
  userSig: string
  type: number
  iceServers?: RTCIceServer[]
}

/** The reply when a call page opens. */
export interface CallRoomInfo {
  title: string
  /** the member's role: "call" for the caller */
  frompage?: string
  roomid: number
  rtcinfo: RtcInfo
  userinfo: CallPeer
  releasedate: number
}
