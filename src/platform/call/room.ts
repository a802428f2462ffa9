import type { TRTC } from 'trtc-sdk-v5'
import type { CallConnection, CallMedia, ConnectionEvents } from '../call'

/** What the call service needs to enter a room. */
interface RoomKey {
  sdkAppId: number
  userId: string
  userSig: string
  roomId: number
}

interface RoomOptions extends ConnectionEvents {
  key: RoomKey
  video: boolean
  local: MediaStream
}

/** The SDK is large, so it is a chunk that only calls load. */
export const loadService = () => import('trtc-sdk-v5')

/** The highest log level, which logs nothing: other levels log the member's signature with every error. */
const LOG_NOTHING = 5

/** Logs no error message, since it may contain the arguments of the step. */
const warn = (error: unknown) => console.warn('The call service refused a step:', (error as Error).name, (error as { code?: number }).code)

/** Connects through a room of the call service, which also reaches members who use other apps of the installation. */
export function enterRoom({ key, video, local, onStream, onMedia, onConnected, onFailed }: RoomOptions): CallConnection {
  /** The peer counts as present from the start, since the server has reported that they are joining. */
  const presence = { inside: false, online: true, withPeer: true }
  /** The service reports only changes, so this is the assumed start. */
  const media: CallMedia = { audio: true, video }
  let room: TRTC | undefined
  let closed = false
  let showsVideo = false
  let last: Promise<unknown> = enter().catch(fail)

  function fail(error: unknown) {
    if (closed)
      return
    warn(error)
    onFailed()
  }

  /** The service handles one step at a time. */
  function enqueue(step: (room: TRTC) => Promise<unknown>) {
    last = last.then(() => room && !closed ? step(room) : undefined).catch(warn)
  }

  async function enter() {
    const { default: Service } = await loadService()
    if (closed)
      return
    Service.setLogLevel(LOG_NOTHING, false)
    room = Service.create()
    follow(room, Service.EVENT)
    await room.enterRoom({ ...key, enableAutoPlayDialog: false })
    if (closed)
      return
    updatePresence({ inside: true })
    const [microphone] = local.getAudioTracks()
    await room.startLocalAudio({ mute: !microphone?.enabled, option: { audioTrack: microphone } })
    const [camera] = local.getVideoTracks()
    if (camera)
      await showVideo(room, camera)
  }

  async function showVideo(room: TRTC, videoTrack: MediaStreamTrack) {
    const config = { option: { videoTrack } }
    await (showsVideo ? room.updateLocalVideo(config) : room.startLocalVideo(config))
    showsVideo = true
  }

  function updatePresence(change: Partial<typeof presence>) {
    Object.assign(presence, change)
    onConnected(Object.values(presence).every(Boolean))
  }

  function updateMedia(change: Partial<CallMedia>) {
    Object.assign(media, change)
    onMedia({ ...media })
  }

  function follow(room: TRTC, event: typeof TRTC.EVENT) {
    room.on(event.REMOTE_USER_ENTER, () => updatePresence({ withPeer: true }))
    room.on(event.REMOTE_USER_EXIT, () => updatePresence({ withPeer: false }))
    room.on(event.CONNECTION_STATE_CHANGED, ({ state }) => updatePresence({ online: state === 'CONNECTED' }))
    room.on(event.REMOTE_AUDIO_AVAILABLE, () => updateMedia({ audio: true }))
    room.on(event.REMOTE_AUDIO_UNAVAILABLE, () => updateMedia({ audio: false }))
    room.on(event.REMOTE_VIDEO_AVAILABLE, (picture) => {
      room.startRemoteVideo(picture).catch(warn)
      updateMedia({ video: true })
    })
    room.on(event.REMOTE_VIDEO_UNAVAILABLE, () => updateMedia({ video: false }))
    // The track may be replaced after the network was lost. The member's own tracks have no user id.
    room.on(event.TRACK, ({ userId, track }) => {
      if (userId && track.kind === 'video')
        onStream(new MediaStream([track]))
    })
    room.on(event.KICKED_OUT, onFailed)
    room.on(event.ERROR, fail)
  }

  async function exit(room: TRTC) {
    await Promise.allSettled([room.stopLocalAudio(), room.stopLocalVideo()])
    await room.exitRoom().catch(warn)
    room.destroy()
  }

  return {
    setMicrophone: on => enqueue(room => room.updateLocalAudio({ mute: !on })),

    setAudio: audioTrack => enqueue(room => room.updateLocalAudio({ mute: !audioTrack.enabled, option: { audioTrack } })),

    setVideo: track => enqueue(async (room) => {
      if (track)
        return showVideo(room, track)
      await room.stopLocalVideo()
      showsVideo = false
    }),

    setOutput: async deviceId => (await loadService()).default.setCurrentSpeaker(deviceId),

    close() {
      closed = true
      if (room)
        exit(room).catch(() => {})
    },
  }
}
