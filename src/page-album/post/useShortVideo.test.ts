/*
 * Checks when a frame taken from an uploaded video may replace the cover. readFeature is never
 * called, so uploaded returns early and the empty stubs suffice.
 */
import { expect, it } from 'vitest'
import { ref } from 'vue'
import { useShortVideo } from './useShortVideo'

const picture = (path: string) => ({ path, url: path })

it('keeps the cover that the member has chosen, but not for another video', async () => {
  const [settings, square, place] = [ref({}), {}, {}] as unknown as Parameters<typeof useShortVideo>
  const { poster, begin, uploaded } = useShortVideo(settings, square, place, ref(''))
  begin()
  poster.value = picture('chosen')
  await uploaded(1, picture('frame 1'))
  expect(poster.value.path).toBe('chosen')
  // Video 1 is uploaded by now, so this call gives up the chosen cover.
  begin()
  await uploaded(2, picture('frame 2'))
  expect(poster.value.path).toBe('frame 2')
})
