/*
 * Checks how a call moves its sound between loudspeaker and earpiece, by another microphone or by
 * an output device. `callWith` stubs the browser's media with a given device list, opens the
 * microphone and connects, because `setSpeaker` returns false without a connection.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type CallConnection, createCall } from './call'

class Stream {
  tracks: object[] = []
  getTracks = () => [...this.tracks]
  getAudioTracks = this.getTracks
  addTrack = (track: object) => this.tracks.push(track)
  removeTrack = (track: object) => { this.tracks = this.tracks.filter(other => other !== track) }
}

const android = [{ kind: 'audioinput', label: 'Speakerphone', deviceId: 'loud' }, { kind: 'audioinput', label: 'Headset earpiece', deviceId: 'ear' }]
const connection = { setMicrophone: vi.fn(), setAudio: vi.fn(), setVideo: vi.fn(), setOutput: vi.fn(async () => {}), close: vi.fn() } satisfies CallConnection
/**
 * The track keeps the device id that was asked for. `open` names none, so `device` is undefined
 * until the microphone is changed.
 */
const getUserMedia = vi.fn(async ({ audio }: { audio: { deviceId?: { exact: string } } }) => {
  const stream = new Stream()
  stream.addTrack({ device: audio.deviceId?.exact, enabled: true, stop: vi.fn() })
  return stream
})

async function callWith(devices: object[]) {
  // `createCall` builds its local stream at once, so the globals must be stubbed before it.
  vi.stubGlobal('MediaStream', Stream)
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia, enumerateDevices: async () => devices } })
  const call = createCall(false)
  await call.open()
  call.connect(() => connection)
  return { call, microphone: call.localStream.getAudioTracks()[0]! }
}

beforeEach(() => void vi.clearAllMocks())
afterEach(() => vi.unstubAllGlobals())

it('moves the sound on Android by changing the microphone, which stays muted', async () => {
  const { call, microphone } = await callWith(android)
  // Muted before the change, so the new track, which starts enabled, must take over the call's own
  // setting.
  call.setMicrophone(false)
  expect(await call.setSpeaker(false)).toBe(true)
  expect(call.localStream.getAudioTracks()).toMatchObject([{ device: 'ear', enabled: false }])
  expect(connection.setAudio).toHaveBeenCalledWith(call.localStream.getAudioTracks()[0])
  expect(microphone.stop).toHaveBeenCalled()
})

it('keeps the microphone when the other one fails', async () => {
  const { call, microphone } = await callWith(android)
  // Only the next opening fails, as `callWith` has already opened the first microphone.
  getUserMedia.mockRejectedValueOnce(new DOMException('', 'NotReadableError'))
  expect(await call.setSpeaker(false)).toBe(false)
  expect(call.localStream.getAudioTracks()).toEqual([microphone])
  expect(microphone.stop).not.toHaveBeenCalled()
})

it('chooses among the outputs where the browser lists them', async () => {
  const { call } = await callWith([{ kind: 'audiooutput', label: '扬声器', deviceId: 'loud' }])
  // The label matches the loudspeaker only. For the earpiece neither an output nor an input is
  // found, so the answer is false and `setOutput` isn't called again.
  expect([await call.setSpeaker(true), await call.setSpeaker(false)]).toEqual([true, false])
  expect(connection.setOutput.mock.calls).toEqual([['loud']])
})
