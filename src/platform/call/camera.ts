import { openCapture } from '../capture'

/**
 * The camera of a call. Changes run one after the other, and a camera that opens after the end of the call is closed at
 * once.
 */
export function createCamera(stream: MediaStream, onTrack: (track: MediaStreamTrack | null) => unknown) {
  let facing: 'user' | 'environment' = 'user'
  let last: Promise<unknown> = Promise.resolve()
  let ended = false

  function enqueue(change: () => Promise<void>): Promise<void> {
    const done = last.then(change)
    last = done.catch(() => {})
    return done
  }

  function stopTracks() {
    for (const track of stream.getVideoTracks()) {
      track.stop()
      stream.removeTrack(track)
    }
  }

  async function start() {
    if (ended || stream.getVideoTracks().length)
      return
    const [track] = (await openCapture({ video: { facingMode: facing } })).getVideoTracks()
    if (!track)
      return
    if (ended)
      return track.stop()
    stream.addTrack(track)
    await onTrack(track)
  }

  return {
    open: () => enqueue(start),
    close: () => enqueue(async () => {
      stopTracks()
      await onTrack(null)
    }),
    turn: () => enqueue(async () => {
      facing = facing === 'user' ? 'environment' : 'user'
      if (!stream.getVideoTracks().length)
        return
      // Many phones open one camera at a time.
      stopTracks()
      try {
        await start()
      }
      catch (error) {
        await onTrack(null)
        throw error
      }
    }),
    end() { ended = true },
  }
}
