import { createCamera } from './call/camera'
import { connectPeer, type PeerConnection, type PeerMessage } from './call/peer'
import { closeCapture, openCapture } from './capture'

export interface CallMedia {
  audio: boolean
  video: boolean
}

type CallContent =
  | { kind: 'hello', media: CallMedia }
  | { kind: 'here', media: CallMedia }
  | { kind: 'media', media: CallMedia }
  | { kind: 'bye' }
  | PeerMessage

/** Travels between the two members of a room, over whatever line the caller has. */
export type CallMessage = { from: string } & CallContent

export interface CallOptions {
  /** with pictures, or voice alone */
  video: boolean
  iceServers?: RTCIceServer[]
  send: (message: CallMessage) => void
  onPeer?: (present: boolean) => void
  /** What the peer sends; its sound plays by itself, so a video element that shows it is muted. */
  onStream?: (stream: MediaStream) => void
  /** The peer's microphone and camera, at first and at every change. */
  onMedia?: (media: CallMedia) => void
  /** `false` when the connection broke; it is repaired until somebody leaves. */
  onConnected?: (connected: boolean) => void
}

export interface CallRoom {
  /** Rejects with `CaptureFailed` when microphone or camera can't be opened. */
  join: () => Promise<void>
  /** Hands over a message of the peer. */
  receive: (message: CallMessage) => void
  /** The own picture, for a muted video element; it follows every change of the camera. */
  localStream: MediaStream
  setMicrophone: (on: boolean) => void
  setCamera: (on: boolean) => Promise<void>
  /** From the front camera to the back one, and again. */
  switchCamera: () => Promise<void>
  /** Loudspeaker or earpiece; false where the browser leaves that to the phone. */
  setSpeaker: (on: boolean) => Promise<boolean>
  leave: () => void
}

/** How long a connection may take before it is tried anew. */
const PATIENCE = 6000

/** A call between two members. */
export function createCall(options: CallOptions): CallRoom {
  const id = crypto.getRandomValues(new Uint32Array(2)).join('-')
  const localStream = new MediaStream()
  const sound = new Audio()
  const media: CallMedia = { audio: true, video: options.video }
  const camera = createCamera(localStream, track => peer?.setVideo(track))
  let peer: PeerConnection | undefined
  let peerId = ''
  let joined = false
  let left = false
  let watch: ReturnType<typeof setInterval> | undefined

  const send = (message: CallContent) => options.send({ from: id, ...message })

  function dropPeer() {
    if (!peer)
      return
    peer.close()
    peer = undefined
    sound.srcObject = null
    options.onPeer?.(false)
  }

  function meet(other: string) {
    if (peer && other === peerId)
      return
    dropPeer()
    peerId = other
    peer = connectPeer({
      // One side makes every offer, so that two never cross.
      offers: id > other,
      video: options.video,
      local: localStream,
      iceServers: options.iceServers,
      send,
      onConnected: options.onConnected,
      onStream(stream) {
        sound.srcObject = stream
        sound.play().catch(() => {})
        options.onStream?.(stream)
      },
    })
    options.onPeer?.(true)
    watchOver()
  }

  function watchOver() {
    clearInterval(watch)
    watch = setInterval(repair, PATIENCE)
  }

  /** Greetings and offers can get lost with the network. */
  function repair() {
    if (peer)
      peer.repair()
    else
      send({ kind: 'hello', media: { ...media } })
  }

  function tellMedia() {
    if (joined)
      send({ kind: 'media', media: { ...media } })
  }

  async function setCamera(on: boolean) {
    await (on ? camera.open() : camera.close())
    media.video = on
    tellMedia()
  }

  function leave() {
    if (left)
      return
    left = true
    clearInterval(watch)
    window.removeEventListener('online', repair)
    if (joined)
      send({ kind: 'bye' })
    dropPeer()
    camera.end()
    closeCapture(localStream)
  }

  return {
    localStream,

    async join() {
      const opened = await openCapture({ audio: { echoCancellation: true, noiseSuppression: true }, video: options.video && { facingMode: 'user' } })
      if (left)
        return closeCapture(opened)
      opened.getTracks().forEach(track => localStream.addTrack(track))
      opened.getAudioTracks().forEach((track) => { track.enabled = media.audio })
      joined = true
      send({ kind: 'hello', media: { ...media } })
      watchOver()
      window.addEventListener('online', repair)
    },

    receive(message) {
      if (!joined || left || message.from === id)
        return
      if (message.kind === 'hello' || message.kind === 'here') {
        meet(message.from)
        options.onMedia?.(message.media)
        if (message.kind === 'hello')
          send({ kind: 'here', media: { ...media } })
      }
      else if (message.from !== peerId) {
        // Of a connection that is gone.
      }
      else if (message.kind === 'bye') {
        dropPeer()
      }
      else if (message.kind === 'media') {
        options.onMedia?.(message.media)
      }
      else {
        peer?.receive(message)
      }
    },

    setMicrophone(on) {
      media.audio = on
      localStream.getAudioTracks().forEach((track) => { track.enabled = on })
      tellMedia()
    },

    setCamera,
    switchCamera: camera.turn,

    async setSpeaker(on) {
      const outputs = (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'audiooutput')
      const output = outputs.find(({ label }) => (on ? /speaker|扬声器|免提/i : /earpiece|听筒/i).test(label))
      if (!output || !('setSinkId' in sound))
        return false
      return sound.setSinkId(output.deviceId).then(() => true, () => false)
    },

    leave,
  }
}
