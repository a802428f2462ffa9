/*
 * Tests `enterRoom` against a fake of the SDK, without network or devices. The fake service writes
 * the name of each step into `steps` and keeps the registered listeners, so a test can check the
 * order of calls and play the service's events with `hear`. The fakes are shared by the tests, and
 * `beforeEach` clears the recorded calls. Entering starts with a dynamic import, so the tests wait
 * for its effects instead of expecting them at once.
 */
import TRTC from 'trtc-sdk-v5'
import { beforeEach, expect, it, vi } from 'vitest'
import { enterRoom } from './room'

// The proxy returns the name of whichever event is read, so listeners are stored under the same
// names that `hear` uses.
vi.mock('trtc-sdk-v5', () => ({ default: { EVENT: new Proxy({}, { get: (_, name) => name }), create: vi.fn(), setLogLevel: vi.fn(), setCurrentSpeaker: vi.fn() } }))

const listeners = new Map<string, (event: unknown) => void>()
const hear = (name: keyof typeof TRTC.EVENT, event: unknown = {}) => listeners.get(name)?.(event)
const steps: string[] = []
/**
 * The name is recorded at the call, not at the end of the step, and the promise resolves without a
 * value.
 */
const step = (name: string) => vi.fn(async (..._given: unknown[]) => void steps.push(name))

const service = {
  on: vi.fn((name: string, listener: (event: unknown) => void) => void listeners.set(name, listener)),
  enterRoom: step('enterRoom'),
  startLocalAudio: step('startLocalAudio'),
  updateLocalAudio: step('updateLocalAudio'),
  stopLocalAudio: step('stopLocalAudio'),
  startLocalVideo: step('startLocalVideo'),
  updateLocalVideo: step('updateLocalVideo'),
  stopLocalVideo: step('stopLocalVideo'),
  startRemoteVideo: step('startRemoteVideo'),
  exitRoom: step('exitRoom'),
  destroy: vi.fn(() => void steps.push('destroy')),
} satisfies Partial<Record<keyof TRTC, unknown>>

const microphone = { enabled: true } as MediaStreamTrack
const camera = {} as MediaStreamTrack
const local = { getAudioTracks: () => [microphone], getVideoTracks: () => [camera] } as unknown as MediaStream
const key = { sdkAppId: 1400, userId: 'me', userSig: 'signature', roomId: 7 }
const events = { onStream: vi.fn(), onMedia: vi.fn(), onConnected: vi.fn(), onFailed: vi.fn() }

const enter = () => enterRoom({ key, video: true, local, ...events })

beforeEach(() => {
  vi.clearAllMocks()
  // Emptied in place, since the fake steps hold on to this array.
  steps.length = 0
  // A regular function, because an arrow function can't be called with `new`. The object it
  // returns replaces the instance and can be compared by its tracks.
  vi.stubGlobal('MediaStream', function (tracks: MediaStreamTrack[]) { return { tracks } })
  vi.mocked(TRTC.create).mockReturnValue(service as unknown as TRTC)
})

it('publishes microphone and camera, follows their switches, and releases everything at the end', async () => {
  const line = enter()
  // These four calls come before the room is entered, so they must wait until entering has started
  // microphone and camera.
  line.setMicrophone(false)
  line.setVideo({} as MediaStreamTrack)
  line.setVideo(null)
  // After the stop, the camera has to be started again; an update would need a running video.
  line.setVideo(camera)
  await vi.waitFor(() => expect(steps).toEqual(['enterRoom', 'startLocalAudio', 'startLocalVideo', 'updateLocalAudio', 'updateLocalVideo', 'stopLocalVideo', 'startLocalVideo']))
  expect(service.startLocalAudio).toHaveBeenCalledWith({ mute: false, option: { audioTrack: microphone } })
  expect(service.updateLocalAudio).toHaveBeenCalledWith({ mute: true })
  expect(service.enterRoom).toHaveBeenCalledWith(expect.objectContaining(key))

  steps.length = 0
  line.close()
  await vi.waitFor(() => expect(steps).toEqual(['stopLocalAudio', 'stopLocalVideo', 'exitRoom', 'destroy']))
})

it('reports changes of the peer and of the network', async () => {
  enter()
  await vi.waitFor(() => expect(events.onConnected.mock.calls).toEqual([[true]]))
  hear('CONNECTION_STATE_CHANGED', { state: 'CONNECTING' })
  hear('REMOTE_USER_EXIT')
  hear('CONNECTION_STATE_CHANGED', { state: 'CONNECTED' })
  hear('REMOTE_USER_ENTER')
  // True on entry, then false for the lost network, for the peer's exit, and for the network's
  // return while the peer is still away. Their return makes it true again.
  expect(events.onConnected.mock.calls.flat()).toEqual([true, false, false, false, true])

  const picture = { userId: 'peer', streamType: 'main' }
  hear('REMOTE_VIDEO_AVAILABLE', picture)
  expect(service.startRemoteVideo).toHaveBeenCalledWith(picture)
  hear('TRACK', { userId: '', track: { kind: 'video' } })
  hear('TRACK', { userId: 'peer', track: { kind: 'audio' } })
  hear('TRACK', { userId: 'peer', track: { kind: 'video' } })
  // The first track has no user id and the second is audio, so one stream is reported.
  expect(events.onStream.mock.calls).toEqual([[{ tracks: [{ kind: 'video' }] }]])
  hear('REMOTE_AUDIO_UNAVAILABLE')
  hear('REMOTE_VIDEO_UNAVAILABLE')
  expect(events.onMedia.mock.calls.flat()).toEqual([{ audio: true, video: true }, { audio: false, video: true }, { audio: false, video: false }])
})

it.each([
  ['the service can’t be reached', () => service.enterRoom.mockRejectedValueOnce(new Error('no network')), () => {}],
  ['the member is kicked out', () => {}, () => hear('KICKED_OUT')],
])('gives up when %s', async (_, before, after) => {
  before()
  enter()
  // The listeners are registered before the room is entered, so from here on `hear` reaches those
  // of this call.
  await vi.waitFor(() => expect(service.enterRoom).toHaveBeenCalled())
  after()
  await vi.waitFor(() => expect(events.onFailed).toHaveBeenCalledOnce())
})

it('enters no room after the call has ended', async () => {
  enter().close()
  // Without waiting for the import, the check would pass before `create` could have been called.
  await vi.dynamicImportSettled()
  expect(TRTC.create).not.toHaveBeenCalled()
})
