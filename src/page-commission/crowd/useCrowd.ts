import { computed, onScopeDispose, ref, shallowReactive, watch } from 'vue'
import type { AutoFollowOrder } from '@/components/members/AutoFollowFloat/useAutoFollowForm'
import { useBusy } from '@/composables/useBusy'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { showModal } from '@/platform/ui'
import { finalizeRankUserOrder } from '@/shared/crowdOrder'
import { isRecord } from '@/shared/values'
import type { FollowedBatch } from '@/utils/members/autoFollow/autoFollow.dto'
import { runAutoFollow } from '@/utils/members/autoFollow/runAutoFollow'
import { relationOf, followOrUnfollow } from '@/utils/members/follow'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { CrowdPage } from './crowd.dto'
import { mapRankUser, type RankUser } from './people'

const PAGE_SIZE = 10
/** ms that automatic following waits for the next page of the list */
const PAGE_TIMEOUT = 6000

const generateRandomSeed = () => `${Date.now()}_${Math.random().toString(36).slice(2, 10)}`

/**
 * Installations wrap the page in different ways. Undefined for a message in its place.
 * @shaped
 */
export function unwrapCrowdusersPayload(reply: unknown): CrowdPage | undefined {
  const { message, data } = isRecord(reply) ? reply : {}
  const payload = [message, data].find(isRecord) ?? reply
  if (payload === reply && core.isServerReply(reply) && !reply.list)
    return
  const { list, has_more, title } = isRecord(payload) ? payload : { list: payload }
  return { list, has_more, title } as CrowdPage
}

interface CrowdOptions {
  /** filters the list on the server */
  filter?: () => Record<string, unknown>
  /** filters the loaded members */
  accepts?: (user: RankUser) => boolean
  /** called with the title in the first page */
  onTitle?: (title: string) => void
}

/** The list of members in the premium network, with following and private chat. */
export function useCrowd({ filter = () => ({}), accepts = () => true, onTitle }: CrowdOptions = {}) {
  /** Seeds the random order, which stays the same until the list is refreshed. */
  let rankRandomSeed = generateRandomSeed()
  /** the seed of the rows that are shown */
  const shownSeed = ref('')

  const all = usePagedList<RankUser>({
    async fetch(page) {
      const seed = rankRandomSeed
      const reply = await core.get('group/crowdusers', { page, pagesize: PAGE_SIZE, random_seed: seed, ...filter() })
      const found = unwrapCrowdusersPayload(reply)
      // Some servers answer with a message where there are no more members.
      if (!found)
        return { rows: [], more: false }
      if (seed === rankRandomSeed)
        shownSeed.value = seed
      if (page === 1 && found.title)
        onTitle?.(found.title)
      return { rows: found.list.map(mapRankUser), more: Boolean(found.has_more) }
    },
    key: user => user.uid,
  })

  const { busy: autoFollowRunning, runExclusive: followAlone } = useBusy()
  let isClosed = false
  onScopeDispose(() => isClosed = true)
  const rows = computed(() => finalizeRankUserOrder(all.rows.value.filter(accepts), shownSeed.value))
  const list = {
    ...all,
    rows,
    empty: computed(() => all.finished.value && !rows.value.length),
    // While automatic following runs, only `loadNext` loads pages.
    loadMore: async () => autoFollowRunning.value ? undefined : all.loadMore(),
  }

  /** Reloads the list in a new random order. */
  function refresh() {
    rankRandomSeed = generateRandomSeed()
    return all.refresh()
  }

  function afterFollowChange(uid: number, status: unknown) {
    const user = all.rows.value.find(user => user.uid === uid)
    if (user)
      all.update({ ...user, ...relationOf(status) })
  }

  /** uids of members whose follow request is running */
  const followBusy = shallowReactive(new Set<number>())

  async function doFollowToggle(user: RankUser) {
    if (!isSignedIn() || followBusy.has(user.uid))
      return
    followBusy.add(user.uid)
    try {
      const relation = await followOrUnfollow(user.uid, user)
      const shown = all.rows.value.find(({ uid }) => uid === user.uid)
      if (relation && shown)
        all.update({ ...shown, ...relation })
    }
    finally {
      followBusy.delete(user.uid)
    }
  }

  function openPrivateChat({ uid }: RankUser) {
    if (isSignedIn())
      core.navito('dialog/index', { cid: uid, type: 'normal' })
  }

  /** Loads the next page. Resolves when it has arrived, or after PAGE_TIMEOUT. */
  function loadNext() {
    void all.loadMore()
    return new Promise<void>((resolve) => {
      const timer = setTimeout(done, PAGE_TIMEOUT)
      const stop = watch(all.loading, isLoading => isLoading || done())
      function done() {
        clearTimeout(timer)
        stop()
        resolve()
      }
    })
  }

  const post = idempotentPost(refresh)

  async function onAutoFollowConfirm({ count, labelId, labelName }: AutoFollowOrder) {
    if (!isSignedIn() || autoFollowRunning.value || core.guardIosProductPayment())
      return
    await followAlone(() => runAutoFollow({
      count,
      labelName,
      getCandidates: () => list.rows.value.map(({ uid, is_following }) => ({ uid, _isFollowing: is_following, _isSelf: uid === core.userinfo.uid })),
      loadMoreAsync: loadNext,
      // Loading stops when the member closes the page.
      hasMore: () => !isClosed && !all.finished.value && !all.failed.value,
      // A repetition would pay for other members, since the reloaded list shows the first ones as followed.
      postRun: uids => post<ServerReply & { meta?: FollowedBatch }>('follow/autoFollow', { uids, label_id: labelId }, {}, { count, labelId }),
      toast: core.toast,
      showResult: content => showModal({ title: '自动关注完成', content, showCancel: false, confirmText: '知道了' }),
      onFollowedBatch: ({ followed = [] }) => followed.forEach(({ uid, follow_status }) => afterFollowChange(Number(uid), follow_status)),
    }))
  }

  return { list, refresh, reset: all.reset, followBusy, autoFollowRunning, afterFollowChange, doFollowToggle, openPrivateChat, onAutoFollowConfirm }
}

function isSignedIn(): boolean {
  if (!core.userinfo.uid)
    core.toast('请先登录', 'login')
  return Boolean(core.userinfo.uid)
}
