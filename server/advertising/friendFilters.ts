/*
 * Reads the audience filters of an advert from the request and refuses invalid ones. Zero, empty
 * text or null means that a filter isn't set.
 */
import type { FriendFilters } from '../data/advertising'
import { networkCircles } from '../data/networkCircles'
import { findFriendLabel } from '../members/friendLabels'
import type { Call } from '../routing'
import { Refusal, signedIn, text, whole } from '../routing'

/**
 * '18-30' gives [18, 30] and empty text gives null. '18' alone doesn't match the pattern, so
 * `oldest` is missing and it is refused.
 */
function readAges(value: string): [number, number] | null {
  const [, youngest, oldest] = /^(\d{1,2})-(\d{1,2})$/.exec(value) ?? []
  if (value && !oldest)
    throw new Refusal('年龄段无效')
  return value ? [Number(youngest), Number(oldest)] : null
}

export function friendFilters(call: Call): FriendFilters {
  const { params } = call
  const crowd = whole(params.crowd_category_id)
  const label = whole(params.friend_label_id)
  const gender = whole(params.gender)
  if ((crowd && !networkCircles.some(({ id }) => id === crowd)) || ![0, 1, 2].includes(gender))
    throw new Refusal('筛选条件无效，请重新选择')
  // Looked up for the signed-in member, as labels belong to one; the result isn't kept.
  if (label)
    findFriendLabel(call.data, signedIn(call), label)
  return { crowd, gender, label, ages: readAges(text(params.birthyear)), province: text(params.resideprovince), city: text(params.residecity), dist: text(params.residedist) }
}
