import type { ContributionDetailRow } from './advDetail.dto'

type Row = Partial<ContributionDetailRow>

/** The reason for personal points. */
export const detailText = ({ detail_text, day_ad_index = 0 }: Row): string =>
  detail_text?.trim() || (day_ad_index > 0 ? `当天第${day_ad_index}个广告奖励` : '—')

/** Who watched the video that brought the team points, and its number that day. */
export function sourceText({ from_uid = 0, from_nickname, task_layer = 0 }: Row): string {
  const name = from_nickname?.trim()
  const member = from_uid > 0 && (name ? `${name}（${from_uid}）` : String(from_uid))
  const video = task_layer > 0 && `第${task_layer}个广告`
  return [member, video].filter(Boolean).join('，') || '—'
}

export function lockText({ is_lock }: Row): string {
  if (is_lock === undefined)
    return '—'
  return is_lock === 1 ? '已解锁' : '冻结'
}
