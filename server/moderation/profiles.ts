/*
 * Builds the entry that a reviewer sees for a nearby profile, joining the state of the review with
 * the saved profile and leaving out details that weren't filled in.
 */
import type { DetectNearsRecord } from '../../src/pages/detect/index/detect.dto'
import { attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { findMember } from '../data/members'
import type { nearbyProfiles, nearbyReviews } from '../data/nearby'
import { ageOf } from '../discovery/nearby'

interface Saved {
  review: typeof nearbyReviews.$inferSelect
  profile: typeof nearbyProfiles.$inferSelect
}

/**
 * Indexed by the stored gender; 0 and numbers outside the list give an empty text, which hides the
 * line.
 */
const genders = ['', '男', '女']

/** A profile for review, with the picture that other members would see. */
export function profileRecord(data: Data, { review: { id, uid, status }, profile }: Saved): DetectNearsRecord {
  const { nickname, occupation, gender, birthyear, birthmonth, birthday, height, weight, cover, pics } = profile
  const age = ageOf(birthyear, birthmonth, birthday)
  // Missing values become empty strings, which the filter below drops: a height of 180 gives
  // "180cm", a weight of 0 no line at all.
  const entries = [
    ['性别', genders[gender] ?? ''],
    ['年龄', age ? `${age}岁` : ''],
    ['职业', occupation],
    ['身高', height ? `${height}cm` : ''],
    ['体重', weight ? `${weight}kg` : ''],
  ] as const
  return {
    id,
    uid,
    nickname,
    avatar: cover ? attachmentUrl(cover) : findMember(data, uid)?.avatar ?? '',
    pics: pics.map(attachmentUrl),
    online: data.isOnline(uid),
    status,
    profiles: entries.filter(([, value]) => value).map(([title, value]) => ({ title, value })),
  }
}
