/*
 * Seeds the uploads table with the sample videos, spread over the uids 1 to 7.
 */
import { seed } from '../../base/seed'
import { uploads } from '../uploads'
import { sampleVideos } from './media'

const sampleUploads = () => sampleVideos.map(({ file, poster }, index) => ({ id: index + 1, uid: index % 7 + 1, path: file, poster }))

export const seeds = [
  seed(uploads, sampleUploads),
]
