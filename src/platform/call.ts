import { createCamera } from './call/camera'
import { closeCapture, openCapture } from './capture'

export interface CallMedia {
  audio: boolean
  video: boolean
}

export interface ConnectionEvents {
  /** The peer's stream. Its sound is played already, so a video element for it must be muted. */
  onStream: (stream: MediaStream) => void
  /** The peer's microphone and camera, when they may have changed. */
  onMedia: (media: CallMedia) => void
  /** False when the connection is lost or the peer has left. It is being restored until a member hangs up. */
  onConnected: (connected: boolean) => void
  /** The call has failed and won't be restored. */
  onFailed: () => void
}

/** The connection between the two members, direct or through a call service. */
export interface CallConnection {
  setMicrophone: (on: boolean) => void
  /** Another microphone, in place of the one that was open. */
  setAudio: (track: MediaStreamTrack) => unknown
  /** The camera that is open now, if any. */
  setVideo: (track: MediaStreamTrack | null) => unknown
  /** The device that plays the peer's sound. */
  setOutput: (deviceId: string) => Promise<unknown>
  close: () => void
}

const speech = { echoCancellation: true, noiseSuppression: true }

export type CallRoom = ReturnType<typeof createCall>

/** The member's own part in a call: microphone, camera and loudspeaker. */
export function createCall(video: boolean) {
  /** for a muted video element; it follows every change of the camera */
  const localStream = new MediaStream()
  const camera = createCamera(localStream, track => connection?.setVideo(track))
  let connection: CallConnection | undefined
  let microphone = true
  let left = false

  /** The old microphone stays open until the new one is, so that a failure doesn't silence the member. */
  async function changeMicrophone(deviceId: string) {
    const opened = await openCapture({ audio: { ...speech, deviceId: { exact: deviceId } } })
    const [track] = opened.getAudioTracks()
    if (left || !track)
      return closeCapture(opened)
    for (const old of localStream.getAudioTracks()) {
      localStream.removeTrack(old)
      old.stop()
    }
    track.enabled = microphone
    localStream.addTrack(track)
    await connection?.setAudio(track)
  }

  return {
    localStream,

    /** Rejects with `CaptureFailed` when microphone or camera can't be opened. */
    async open() {
      const opened = await openCapture({ audio: speech, video: video && { facingMode: 'user' } })
      if (left)
        return closeCapture(opened)
      opened.getTracks().forEach(track => localStream.addTrack(track))
      opened.getAudioTracks().forEach((track) => { track.enabled = microphone })
    },

    connect(open: (local: MediaStream) => CallConnection) {
      if (!left)
        connection ??= open(localStream)
    },

    setMicrophone(on: boolean) {
      microphone = on
      localStream.getAudioTracks().forEach((track) => { track.enabled = on })
      connection?.setMicrophone(on)
    },

    setCamera: (on: boolean) => on ? camera.open() : camera.close(),
    /** From the front camera to the back one, and again. */
    switchCamera: camera.turn,

    /** Loudspeaker or earpiece; false where the browser leaves that to the phone. */
    async setSpeaker(on: boolean) {
      const devices = await navigator.mediaDevices.enumerateDevices()
      const output = devices.find(({ kind, label }) => kind === 'audiooutput' && (on ? /speaker|扬声器|免提/i : /earpiece|听筒/i).test(label))
      // Android lists both as microphones, under these names in every language, and plays the sound where it records.
      const input = devices.find(({ kind, label }) => kind === 'audioinput' && label === (on ? 'Speakerphone' : 'Headset earpiece'))
      const switched = connection && (input ? changeMicrophone(input.deviceId) : output && connection.setOutput(output.deviceId))
      return switched?.then(() => true, () => false) ?? false
    },

    leave() {
      left = true
      connection?.close()
      camera.end()
      closeCapture(localStream)
    },
  }
}
