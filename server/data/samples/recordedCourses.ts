/*
 * Turns the sample courses into recorded courses of member 2. The first entry of each course is
 * marked as its teaser, the others get 0.
 */
import { seed } from '../../base/seed'
import { recordedCourses } from '../recordedCourses'
import { sampleCourses } from './courses'

/** The sample member who has an assistant. */
const ASSISTED_MEMBER = 2

export const seeds = [
  seed(recordedCourses, () => sampleCourses().map(({ title, cover, entries }) => ({
    uid: ASSISTED_MEMBER,
    title,
    cover,
    items: entries.map(({ type, body }, index) => ({ type, body, is_teaser: Number(index === 0), src: 'manual' as const, src_msg_id: 0 })),
  }))),
]
