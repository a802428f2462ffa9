import { sampleVideos } from './media'
import { seed } from '../../base/seed'
import { uploads } from '../uploads'

const sampleUploads = () => sampleVideos.map(({ file, poster }, index) => ({ id: index + 1, uid: index % 7 + 1, path: file, poster }))

export const seeds = [
  seed(uploads, sampleUploads),
]
