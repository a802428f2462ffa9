/*
 * Holds the state of a member's points page: the points, the sign-in, the rules and the log.
 * Opening it shows the cached page first, then loads rules, log and sign-in state side by side.
 * The points come with the log's replies, not with a request of their own. Whichever of rules and
 * log arrives writes the cache again, and a timer watches for the change of day.
 */
import { useIntervalFn } from '@vueuse/core'
import { reactive, shallowRef, toRaw } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { newId } from '@/platform/newId'
import { onLoad, onPullDownRefresh } from '@/platform/pages'
import { siteDate } from '@/shared/siteTime'
import { toInteger } from '@/shared/values'
import { dataOf } from '@/utils/requests/replyPayload'
import type { PointsLogEntry, PointsRules, PointsRulesReply, SignReply } from './points.dto'
import { successOf, type PointsAnswer } from './pointsReply'
import { usePointsLog } from './usePointsLog'

interface CachedPage {
  user: { avatar: string, points: number, signDays: number, signedToday: boolean }
  logs: PointsLogEntry[]
  rules: PointsRules
  /** the day that `signedToday` refers to */
  day: string
}

const today = () => siteDate().toDateString()

/** A member's points in a group, and the daily sign-in. */
export function usePoints() {
  const gid = shallowRef(0)
  const uid = shallowRef(0)
  let day = today()
  const user = reactive<CachedPage['user']>({ avatar: '', points: 0, signDays: 0, signedToday: false })
  const rules = shallowRef<PointsRules>()
  const { busy: signing, runExclusive } = useBusy()

  const { failed, load: loadRules } = usePageData(async () => {
    const reply = dataOf(await core.post<PointsRulesReply>('group/pointsrules', { gid: gid.value }, { requestid: newId() }))
    if (core.isSuccess(reply)) {
      rules.value = reply.rules
      cachePage()
    }
    return reply
  })

  // The points shown follow each log reply that has `userInfo`; without it they stay as they are.
  const list = usePointsLog(20, () => ({ uid: uid.value, cid: gid.value }), ({ userInfo }) => {
    if (userInfo)
      Object.assign(user, { avatar: userInfo.avatar, points: userInfo.points })
  })

  const cacheKey = () => `group_points_cache_${gid.value}_${uid.value}`

  /** Caches the page, to show it at once when it is opened again. */
  function cachePage() {
    // Only the viewer's own page is cached, and not before the rules are known. If the log arrives
    // first, the cache is written when the rules follow, with the log's first 20 rows.
    if (rules.value && uid.value === core.userinfo.uid)
      core.cachesetsync(cacheKey(), { user: { ...toRaw(user) }, logs: list.rows.value.slice(0, 20), rules: rules.value, day } satisfies CachedPage)
  }

  function showCached() {
    const kept = core.cachereadsync<Partial<CachedPage>>(cacheKey())
    // A sign-in counts only for its own day: a page cached on Monday with `signedToday` true shows
    // false on Tuesday, but keeps its points and `signDays` until the server answers. With nothing
    // cached, `signedToday` is false as well.
    Object.assign(user, kept?.user, kept?.day !== day && { signedToday: false })
    rules.value = kept?.rules
    if (kept?.logs?.length)
      list.start({ rows: kept.logs, more: true })
  }

  async function loadLog() {
    await list.refresh()
    cachePage()
  }

  async function loadSignState() {
    const reply = await core.post<PointsAnswer<SignReply>>('group/sign', { cid: gid.value }, { quiet: true, requestid: newId() })
    // Dropped while a sign-in is running, since this reply may have been made before it and would
    // undo what the sign-in shows.
    if (!signing.value && core.isSuccess(reply))
      showSignState(reply as unknown as SignReply)
  }

  function showSignState({ signedToday, signDays }: SignReply) {
    Object.assign(user, { signedToday, signDays })
  }

  const sign = () => runExclusive(async () => {
    if (user.signedToday) {
      core.toast('今日已签到')
      return
    }
    const reply = successOf(await core.post<PointsAnswer<SignReply>>('group/sign', { cid: gid.value, sign: true }))
    if (!reply) {
      // The member may have signed in on another phone.
      void loadSignState()
      return
    }
    // The server's number comes first, then the basic daily points from the rules, then 0.
    const earned = reply.points ?? rules.value?.daily_basic_points ?? 0
    showSignState(reply)
    // Added at once, so that the toast and the points agree; the log loaded below then brings the
    // server's own value.
    user.points += earned
    cachePage()
    core.toast(`签到成功 +${earned}`)
    void loadLog()
  })

  // The next day may begin while the page is open.
  useIntervalFn(() => {
    if (day === today())
      return
    day = today()
    void loadSignState()
  }, 10_000)

  // One failing request neither stops the others nor rejects the whole.
  const load = () => Promise.allSettled([loadRules(), loadLog(), loadSignState()])

  onLoad((query) => {
    gid.value = toInteger(query.gid)
    // Without a uid in the query, the page shows the viewer's own points.
    uid.value = toInteger(query.uid) || core.userinfo.uid
    // Needs both ids, because they form the cache key.
    showCached()
    return load()
  })
  onPullDownRefresh(() => Promise.allSettled([loadRules(), loadSignState()]))

  return { gid, user, rules, failed, list, signing, sign, load, loadLog }
}
