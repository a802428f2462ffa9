import type { ServerReply } from '@/core/reply.dto'
import type { FollowedBatch } from './autoFollow.dto'

/** A member in the list of the host page. */
export interface Candidate {
  uid: number
  _isSelf?: boolean
  _isFollowing?: boolean
}

interface AutoFollowOptions {
  count?: number
  labelName?: string
  /** returns all members that the list has loaded so far */
  getCandidates?: () => Candidate[]
  /** loads the next page of the list */
  loadMoreAsync?: () => Promise<unknown>
  hasMore?: () => boolean
  /** sends one batch, uids joined by "," */
  /** tells the member itself when no answer comes */
  postRun?: (uids: string) => Promise<ServerReply & { meta?: FollowedBatch }>
  toast?: (text: string, redirect?: string, type?: string) => void
  showResult?: (text: string) => void
  onFollowedBatch?: (meta: FollowedBatch) => void
}

/** maximum number of members per request */
export const AUTO_FOLLOW_MAX_BATCH = 50
/** maximum number of members per run */
export const MAX_FOLLOWED = 50
/** maximum number of pages that a run loads */
const MAX_LOADS = 30

/** The uids of the members who can be followed, without duplicates. */
export function pickCandidates(list: Candidate[]): number[] {
  const strangers = list.filter(({ _isSelf, _isFollowing }) => !_isSelf && !_isFollowing).map(({ uid }) => uid)
  return [...new Set(strangers)]
}

export function chunk<Item>(list: Item[], size: number): Item[][] {
  return Array.from({ length: Math.ceil(list.length / size) }, (_, part) => list.slice(part * size, (part + 1) * size))
}

/** Follows the next `count` members of a list, and loads more pages if necessary. The server charges for each. */
export async function runAutoFollow({
  count = 1,
  labelName = '',
  getCandidates = () => [],
  loadMoreAsync = async () => {},
  hasMore = () => false,
  postRun,
  toast = () => {},
  showResult = text => toast(text, '', 'success'),
  onFollowedBatch = () => {},
}: AutoFollowOptions) {
  const totals = { successTotal: 0, chargedTotal: 0 }
  if (!postRun) {
    toast('自动关注暂不可用')
    return totals
  }
  const wanted = Math.min(MAX_FOLLOWED, Math.max(1, count))

  let uids = pickCandidates(getCandidates())
  for (let loads = 0; uids.length < wanted && loads < MAX_LOADS && hasMore(); loads++) {
    const isLoaded = await loadMoreAsync().then(() => true, () => false)
    if (!isLoaded)
      break
    uids = pickCandidates(getCandidates())
  }
  if (!uids.length)
    toast('本页暂无可关注的新用户')

  for (const batch of chunk(uids.slice(0, wanted), AUTO_FOLLOW_MAX_BATCH)) {
    const reply = await postRun(batch.join()).catch(() => undefined)
    if (!reply)
      break
    if (reply.type !== 'success') {
      toast(String(reply.message || '自动关注失败，请重试'))
      break
    }
    const { meta = { success_count: 0, charged: 0 } } = reply
    totals.successTotal += meta.success_count
    totals.chargedTotal += meta.charged
    onFollowedBatch(meta)
  }

  const label = labelName.trim()
  if (totals.successTotal)
    showResult(`已自动关注 ${totals.successTotal} 人，消耗 ${totals.chargedTotal} 流量券${label && `，已打标签「${label}」`}`)
  return totals
}
