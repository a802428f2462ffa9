import { readFileSync } from 'node:fs'
import { staticUrl } from '../../base/addresses'

interface SampleMedia {
  file: string
  caption: string
  width: number
  height: number
}

interface SampleVideo extends SampleMedia {
  poster: string
  /** seconds */
  duration: number
  title: string
}

const manifest = JSON.parse(readFileSync(new URL('../../static/samples/manifest.json', import.meta.url), 'utf8')) as { pictures: SampleMedia[], videos: SampleVideo[] }

/** Generated pictures; `file` is the address. */
export const samplePictures = manifest.pictures.map(picture => ({ ...picture, file: staticUrl(picture.file) }))

/** Generated videos. They are the uploads with the ids 1, 2, … */
export const sampleVideos = manifest.videos.map(video => ({ ...video, file: staticUrl(video.file), poster: staticUrl(video.poster) }))
