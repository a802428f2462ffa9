import type { ServerReply } from '@/core/reply.dto'
import type { FollowedBatch } from './autoFollow.dto'

/** Somebody whom a list shows. */
export interface Candidate {
  uid: number
  _isSelf?: boolean
  _isFollowing?: boolean
}

interface AutoFollowOptions {
  count?: number
  labelName?: string
  /** everybody whom the list has so far */
  getCandidates?: () => Candidate[]
  /** settles when the list's next page is there */
  loadMoreAsync?: () => Promise<unknown>
  hasMore?: () => boolean
  /** sends one batch, uids joined by "," */
  postRun?: (uids: string) => Promise<ServerReply & { meta?: FollowedBatch }>
  toast?: (text: string, redirect?: string, type?: string) => void
  showResult?: (text: string) => void
  onFollowedBatch?: (meta: FollowedBatch) => void
}

export const AUTO_FOLLOW_MAX_BATCH = 50
export const MOST_FOLLOWED = 50
const MOST_LOADS = 30

/** Those who can be followed, each once. */
export function pickCandidates(list: Candidate[]): number[] {
  const strangers = list.filter(({ _isSelf, _isFollowing }) => !_isSelf && !_isFollowing).map(({ uid }) => uid)
  return [...new Set(strangers)]
}

export function chunk<Item>(list: Item[], size: number): Item[][] {
  return Array.from({ length: Math.ceil(list.length / size) }, (_, part) => list.slice(part * size, (part + 1) * size))
}

/** Follows the next members of a list, which loads as many pages as that takes. The server charges for each of them. */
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
  const wanted = Math.min(MOST_FOLLOWED, Math.max(1, count))

  let uids = pickCandidates(getCandidates())
  for (let loads = 0; uids.length < wanted && loads < MOST_LOADS && hasMore(); loads++) {
    const isLoaded = await loadMoreAsync().then(() => true, () => false)
    if (!isLoaded)
      break
    uids = pickCandidates(getCandidates())
  }
  if (!uids.length)
    toast('本页暂无可关注的新用户')

  for (const batch of chunk(uids.slice(0, wanted), AUTO_FOLLOW_MAX_BATCH)) {
    const reply = await postRun(batch.join()).catch(() => ({ type: 'error', message: '网络异常，请重试', meta: undefined }))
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
