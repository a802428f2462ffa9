export type PeerMessage =
  /** `round` tells which offer an answer belongs to */
  | { kind: 'description', description: RTCSessionDescriptionInit, round: number }
  | { kind: 'candidate', candidate: RTCIceCandidateInit }
  /** asks the side that makes the offers for a new one */
  | { kind: 'again' }

export interface PeerOptions {
  offers: boolean
  video: boolean
  local: MediaStream
  iceServers?: RTCIceServer[]
  send: (message: PeerMessage) => void
  onStream: (stream: MediaStream) => void
  onConnected?: (connected: boolean) => void
}

export type PeerConnection = ReturnType<typeof connectPeer>

/** The line to one peer. */
export function connectPeer({ offers, video, local, iceServers, send, onStream, onConnected }: PeerOptions) {
  const line = new RTCPeerConnection({ iceServers })
  const remote = new MediaStream()
  let round = 0
  let wasConnected = false
  let last: Promise<unknown> = Promise.resolve()

  /** Descriptions and candidates only make sense in their order. */
  function inTurn(step: () => Promise<unknown>) {
    last = last.then(() => line.signalingState === 'closed' ? undefined : step()).catch(error => console.warn('A step of the call failed:', error))
  }

  const localTrack = (kind: string) => local.getTracks().find(track => track.kind === kind)

  async function offer() {
    if (line.signalingState === 'have-local-offer')
      await line.setLocalDescription({ type: 'rollback' })
    await line.setLocalDescription(await line.createOffer({ iceRestart: round > 0 }))
    round++
    describe()
  }

  function describe() {
    if (line.localDescription)
      send({ kind: 'description', description: line.localDescription.toJSON(), round })
  }

  async function answer(description: RTCSessionDescriptionInit) {
    await line.setRemoteDescription(description)
    for (const transceiver of line.getTransceivers()) {
      transceiver.direction = 'sendrecv'
      await transceiver.sender.replaceTrack(localTrack(transceiver.receiver.track.kind) ?? null)
    }
    await line.setLocalDescription()
    describe()
  }

  line.onicecandidate = ({ candidate }) => {
    if (candidate)
      send({ kind: 'candidate', candidate: candidate.toJSON() })
  }
  line.ontrack = ({ track }) => {
    remote.addTrack(track)
    onStream(remote)
  }
  line.onconnectionstatechange = () => {
    const connected = line.connectionState === 'connected'
    if (connected === wasConnected || line.connectionState === 'connecting')
      return
    wasConnected = connected
    onConnected?.(connected)
    if (!connected)
      repair()
  }

  function repair() {
    if (line.connectionState === 'connected')
      return
    if (offers)
      inTurn(offer)
    else
      send({ kind: 'again' })
  }

  if (offers) {
    for (const kind of video ? ['audio', 'video'] : ['audio'])
      line.addTransceiver(localTrack(kind) ?? kind, { direction: 'sendrecv' })
    inTurn(offer)
  }

  return {
    repair,

    receive(message: PeerMessage) {
      if (message.kind === 'again') {
        if (offers)
          repair()
      }
      else if (message.kind === 'candidate') {
        // One that comes too late for its offer is of no use and does no harm.
        inTurn(() => line.addIceCandidate(message.candidate).catch(() => {}))
      }
      else if (!offers) {
        inTurn(() => {
          round = message.round
          return answer(message.description)
        })
      }
      else {
        inTurn(async () => {
          if (message.round === round && line.signalingState === 'have-local-offer')
            await line.setRemoteDescription(message.description)
        })
      }
    },

    setVideo(track: MediaStreamTrack | null) {
      return line.getTransceivers().find(({ receiver }) => receiver.track.kind === 'video')?.sender.replaceTrack(track)
    },

    close() {
      line.onconnectionstatechange = null
      line.close()
    },
  }
}
