import type { CallConnection, CallMedia, ConnectionEvents } from '../call'
import { connectPeer, type PeerConnection, type PeerMessage } from './peer'

type Content =
  | { kind: 'hello', media: CallMedia }
  | { kind: 'here', media: CallMedia }
  | { kind: 'media', media: CallMedia }
  | { kind: 'bye' }
  | PeerMessage

/** A message between the two phones, sent over the app's own connection. */
export type CallMessage = { from: string } & Content

interface DirectOptions extends ConnectionEvents {
  video: boolean
  local: MediaStream
  iceServers?: RTCIceServer[]
  send: (message: CallMessage) => void
}

/** ms after which an unfinished connection is tried again */
const REPAIR_INTERVAL = 6000

/** Connects the two browsers directly, without a call service. */
export function connectDirectly({ video, local, iceServers, send: sendMessage, onStream, onMedia, onConnected }: DirectOptions) {
  const id = crypto.getRandomValues(new Uint32Array(2)).join('-')
  const sound = new Audio()
  let peer: PeerConnection | undefined
  let peerId = ''
  let watch: ReturnType<typeof setInterval> | undefined

  const send = (message: Content) => sendMessage({ from: id, ...message })
  const media = (): CallMedia => ({ audio: local.getAudioTracks().some(({ enabled }) => enabled), video: local.getVideoTracks().length > 0 })
  const sendMedia = () => send({ kind: 'media', media: media() })

  function dropPeer() {
    if (!peer)
      return
    peer.close()
    peer = undefined
    sound.srcObject = null
    onConnected(false)
  }

  function connectTo(other: string) {
    if (peer && other === peerId)
      return
    dropPeer()
    peerId = other
    peer = connectPeer({
      // Only one side makes offers, so that two offers never collide.
      offers: id > other,
      video,
      local,
      iceServers,
      send,
      onConnected,
      onStream(stream) {
        sound.srcObject = stream
        sound.play().catch(() => {})
        onStream(stream)
      },
    })
    repairRegularly()
  }

  function repairRegularly() {
    clearInterval(watch)
    watch = setInterval(repair, REPAIR_INTERVAL)
  }

  /** Sends the greeting or the offer again, since either may be lost with the network. */
  function repair() {
    if (peer)
      peer.repair()
    else
      send({ kind: 'hello', media: media() })
  }

  window.addEventListener('online', repair)
  repairRegularly()
  repair()

  return {
    receive(message: CallMessage) {
      if (message.kind === 'hello' || message.kind === 'here') {
        connectTo(message.from)
        onMedia(message.media)
        if (message.kind === 'hello')
          send({ kind: 'here', media: media() })
      }
      else if (message.from !== peerId) {
        // The message belongs to an earlier connection.
      }
      else if (message.kind === 'bye') {
        dropPeer()
      }
      else if (message.kind === 'media') {
        onMedia(message.media)
      }
      else {
        peer?.receive(message)
      }
    },

    setMicrophone: sendMedia,

    setAudio: track => peer?.setTrack('audio', track),

    async setVideo(track) {
      await peer?.setTrack('video', track)
      sendMedia()
    },

    async setOutput(deviceId) {
      // eslint-disable-next-line no-restricted-syntax -- the rejection tells the caller that the browser can't
      await sound.setSinkId(deviceId)
    },

    close() {
      clearInterval(watch)
      window.removeEventListener('online', repair)
      send({ kind: 'bye' })
      dropPeer()
    },
  } satisfies CallConnection & { receive: (message: CallMessage) => void }
}
