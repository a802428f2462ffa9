/**
 * Negotiates a WebRTC call between two sides with fixed roles: one makes the offers, the other
 * answers. Messages leave through `send`, and the caller must pass those of the peer to `receive`.
 * Both directions meet in one queue of steps, so no description or candidate is applied while
 * another step is running. When an established connection drops, `repair` leads to a new offer,
 * either directly or through an `again` message to the offering side.
 */
export type PeerMessage =
  /** `round` tells which offer an answer belongs to */
  | { kind: 'description', description: RTCSessionDescriptionInit, round: number }
  | { kind: 'candidate', candidate: RTCIceCandidateInit }
  /** asks the side that makes the offers to send a new one */
  | { kind: 'again' }

interface PeerOptions {
  /**
   * Must be true on exactly one side: the other one never makes an offer, it can only ask for one.
   */
  offers: boolean
  video: boolean
  local: MediaStream
  iceServers?: RTCIceServer[]
  send: (message: PeerMessage) => void
  onStream: (stream: MediaStream) => void
  onConnected?: (connected: boolean) => void
}

export type PeerConnection = ReturnType<typeof connectPeer>

/** The WebRTC connection to one peer. */
export function connectPeer({ offers, video, local, iceServers, send, onStream, onConnected }: PeerOptions) {
  const connection = new RTCPeerConnection({ iceServers })
  const remote = new MediaStream()
  // 0 before the first offer, 1 with it. The answering side takes over the number of the offer it
  // handles.
  let round = 0
  let wasConnected = false
  let last: Promise<unknown> = Promise.resolve()

  /** Runs steps one after the other: descriptions and candidates must be applied in their order. */
  function enqueue(step: () => Promise<unknown>) {
    // The state is checked when the step's turn comes, so steps still waiting at `close` are
    // skipped. The catch keeps the chain usable after a failed step.
    last = last.then(() => connection.signalingState === 'closed' ? undefined : step()).catch(error => console.warn('A step of the call failed:', error))
  }

  const localTrack = (kind: string) => local.getTracks().find(track => track.kind === kind)

  async function offer() {
    // An offer still without an answer is withdrawn first. If round 1 is replaced this way, the
    // new offer has round 2 and a late answer to round 1 is ignored.
    if (connection.signalingState === 'have-local-offer')
      await connection.setLocalDescription({ type: 'rollback' })
    await connection.setLocalDescription(await connection.createOffer({ iceRestart: round > 0 }))
    round++
    describe()
  }

  function describe() {
    if (connection.localDescription)
      send({ kind: 'description', description: connection.localDescription.toJSON(), round })
  }

  async function answer(description: RTCSessionDescriptionInit) {
    await connection.setRemoteDescription(description)
    for (const transceiver of connection.getTransceivers()) {
      // Transceivers created by a remote offer would only receive. Direction and track must be set
      // before the local description, which becomes the answer.
      transceiver.direction = 'sendrecv'
      await transceiver.sender.replaceTrack(localTrack(transceiver.receiver.track.kind) ?? null)
    }
    await connection.setLocalDescription()
    describe()
  }

  connection.onicecandidate = ({ candidate }) => {
    if (candidate)
      send({ kind: 'candidate', candidate: candidate.toJSON() })
  }
  connection.ontrack = ({ track }) => {
    remote.addTrack(track)
    onStream(remote)
  }
  connection.onconnectionstatechange = () => {
    const connected = connection.connectionState === 'connected'
    // Going from disconnected to failed changes nothing here, so a loss is reported and repaired
    // once.
    if (connected === wasConnected || connection.connectionState === 'connecting')
      return
    wasConnected = connected
    onConnected?.(connected)
    if (!connected)
      repair()
  }

  function repair() {
    if (connection.connectionState === 'connected')
      return
    if (offers)
      enqueue(offer)
    else
      send({ kind: 'again' })
  }

  if (offers) {
    // Without a track, the bare kind still reserves a place, which `setTrack` can fill later
    // without a new offer.
    for (const kind of video ? ['audio', 'video'] : ['audio'])
      connection.addTransceiver(localTrack(kind) ?? kind, { direction: 'sendrecv' })
    enqueue(offer)
  }

  return {
    repair,

    receive(message: PeerMessage) {
      if (message.kind === 'again') {
        if (offers)
          repair()
      }
      else if (message.kind === 'candidate') {
        // A candidate for an earlier offer is refused, which does no harm.
        enqueue(() => connection.addIceCandidate(message.candidate).catch(() => {}))
      }
      else if (!offers) {
        // The round changes inside the step, so an answer still in progress goes out with its own
        // number.
        enqueue(() => {
          round = message.round
          return answer(message.description)
        })
      }
      else {
        enqueue(async () => {
          if (message.round === round && connection.signalingState === 'have-local-offer')
            await connection.setRemoteDescription(message.description)
        })
      }
    },

    setTrack(kind: 'audio' | 'video', track: MediaStreamTrack | null) {
      return connection.getTransceivers().find(({ receiver }) => receiver.track.kind === kind)?.sender.replaceTrack(track)
    },

    close() {
      connection.onconnectionstatechange = null
      connection.close()
    },
  }
}
