import type { CallLine, CallMedia, LineEvents } from '../call'
import { connectPeer, type PeerConnection, type PeerMessage } from './peer'

type Content =
  | { kind: 'hello', media: CallMedia }
  | { kind: 'here', media: CallMedia }
  | { kind: 'media', media: CallMedia }
  | { kind: 'bye' }
  | PeerMessage

/** Travels between the two members, over whatever line the call has. */
export type CallMessage = { from: string } & Content

interface DirectOptions extends LineEvents {
  video: boolean
  local: MediaStream
  iceServers?: RTCIceServer[]
  send: (message: CallMessage) => void
}

/** How long a connection may take before it is tried anew. */
const PATIENCE = 6000

/** From browser to browser, without a service between them. */
export function connectDirectly({ video, local, iceServers, send: sendMessage, onStream, onMedia, onConnected }: DirectOptions) {
  const id = crypto.getRandomValues(new Uint32Array(2)).join('-')
  const sound = new Audio()
  let peer: PeerConnection | undefined
  let peerId = ''
  let watch: ReturnType<typeof setInterval> | undefined

  const send = (message: Content) => sendMessage({ from: id, ...message })
  const media = (): CallMedia => ({ audio: local.getAudioTracks().some(({ enabled }) => enabled), video: local.getVideoTracks().length > 0 })
  const tellMedia = () => send({ kind: 'media', media: media() })

  function dropPeer() {
    if (!peer)
      return
    peer.close()
    peer = undefined
    sound.srcObject = null
    onConnected(false)
  }

  function meet(other: string) {
    if (peer && other === peerId)
      return
    dropPeer()
    peerId = other
    peer = connectPeer({
      // One side makes every offer, so that two never cross.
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
      send({ kind: 'hello', media: media() })
  }

  window.addEventListener('online', repair)
  watchOver()
  repair()

  return {
    receive(message: CallMessage) {
      if (message.kind === 'hello' || message.kind === 'here') {
        meet(message.from)
        onMedia(message.media)
        if (message.kind === 'hello')
          send({ kind: 'here', media: media() })
      }
      else if (message.from !== peerId) {
        // Of a connection that is gone.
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

    setMicrophone: tellMedia,

    async setVideo(track) {
      await peer?.setVideo(track)
      tellMedia()
    },

    async setOutput(deviceId) {
      await sound.setSinkId(deviceId)
    },

    close() {
      clearInterval(watch)
      window.removeEventListener('online', repair)
      send({ kind: 'bye' })
      dropPeer()
    },
  } satisfies CallLine & { receive: (message: CallMessage) => void }
}
