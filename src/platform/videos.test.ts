/*
 * Drives `reloadStalled` with a video element whose playback state is a plain object, so no media
 * has to load. A test fires "stalled", then announces renewed connections, which makes the reload
 * happen at once instead of after the 5 s interval. It fires "loadedmetadata" itself and looks at
 * where the video goes on.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { emit } from './events'
import { reloadStalled } from './videos'

/** A playing video whose connection has died 30 s after its beginning. */
function stalledVideo() {
  const video = document.createElement('video')
  document.body.append(video)
  const media = { readyState: 1, currentTime: 30, paused: false }
  for (const name of Object.keys(media) as (keyof typeof media)[])
    Object.defineProperty(video, name, { get: () => media[name], set: (value: never) => media[name] = value })
  vi.spyOn(video, 'play').mockResolvedValue()
  // Like a real reload, this loses the position and sends "emptied", which ends the watch begun by
  // the last "stalled".
  vi.spyOn(video, 'load').mockImplementation(() => {
    Object.assign(media, { readyState: 0, currentTime: 0 })
    video.dispatchEvent(new Event('emptied'))
  })
  video.src = 'https://example.com/first.mp4'
  video.addEventListener('stalled', reloadStalled)
  return video
}

function stallAndReload(video: HTMLVideoElement) {
  video.dispatchEvent(new Event('stalled'))
  emit('ConnectionsRenewed')
}

afterEach(() => document.body.replaceChildren())

it('goes on where a video has stopped, also after a second dead connection', () => {
  const video = stalledVideo()
  stallAndReload(video)
  // Now `readyState` and `currentTime` are 0, so no second position is noted; the listener from
  // the first round still holds 30.
  stallAndReload(video)
  expect(video.load).toHaveBeenCalledTimes(2)
  video.dispatchEvent(new Event('loadedmetadata'))
  expect(video.currentTime).toBe(30)
})

it('begins the next video at its beginning', () => {
  const video = stalledVideo()
  stallAndReload(video)
  // The waiting listener compares addresses and leaves the position alone when they differ.
  video.src = 'https://example.com/next.mp4'
  video.dispatchEvent(new Event('loadedmetadata'))
  expect(video.currentTime).toBe(0)
})
