/*
 * Checks a member's profile for the nearby list and replaces the stored one together with its
 * review. The whole request is validated before anything is removed, so a refusal leaves the old
 * profile and review as they were.
 */
import type { NearbyProfile } from '../../src/page-ranking/nearby/nearby.dto'
import { nearbyProfiles, nearbyReviews } from '../data/nearby'
import { checkedBirthday, checkedNickname } from '../members/registration'
import type { Call } from '../routing'
import { isRecord, Refusal, text, whole } from '../routing'
import { ownPicture } from '../site/uploads'

const MAX_PICTURES = 3
const MAX_OCCUPATION_LENGTH = 20

/**
 * Both limits are included: a height of 250 passes and 251 is refused.
 */
function withinRange(value: unknown, least: number, most: number, name: string): number {
  const number = whole(value)
  if (number < least || number > most)
    throw new Refusal(`请填写真实的${name}`)
  return number
}

/** Validates the profile that a request contains. Pictures must be on the profile already or uploaded by the member. */
function checkedNearbyProfile(call: Call, uid: number) {
  const { data, params } = call
  const given: Partial<Record<keyof NearbyProfile, unknown>> = isRecord(params.profile) ? params.profile : {}
  const saved = data.find(nearbyProfiles, { uid })
  const known = saved ? [saved.cover, ...saved.pics] : []
  // Cover and pictures go through the same check as one list, with the cover first so that it can
  // be split off again. Paths already on the saved profile skip the upload check.
  const [cover = '', ...pics] = [given.cover, ...Array.isArray(given.pics) ? given.pics : []].map(text).map(path => known.includes(path) ? path : ownPicture(call, path))
  if (pics.length > MAX_PICTURES)
    throw new Refusal(`最多上传${MAX_PICTURES}张图片`)
  const occupation = text(given.occupation)
  if (!occupation || occupation.length > MAX_OCCUPATION_LENGTH)
    throw new Refusal(occupation ? `职业最多${MAX_OCCUPATION_LENGTH}个字` : '职业不能为空')
  return {
    uid,
    cover,
    pics,
    occupation,
    nickname: checkedNickname(given.nickname),
    gender: whole(given.gender) === 2 ? 2 : 1,
    ...checkedBirthday(given),
    height: withinRange(given.height, 50, 250, '身高'),
    weight: withinRange(given.weight, 20, 300, '体重'),
  }
}

/** Saves the member's profile for people nearby. It has to be reviewed again; a hidden member stays hidden until then. */
export function saveNearbyProfile(call: Call, uid: number) {
  const { data } = call
  // Has to run before the removal, since it reads the saved pictures and may throw.
  const profile = checkedNearbyProfile(call, uid)
  data.remove(nearbyProfiles, { uid })
  data.add(nearbyProfiles, profile)
  // Read before the old review is removed, or the hidden state would be lost. It is undefined when
  // there was no review.
  const isHidden = data.find(nearbyReviews, { uid })?.isHidden
  data.remove(nearbyReviews, { uid })
  data.add(nearbyReviews, { uid, isHidden })
}
