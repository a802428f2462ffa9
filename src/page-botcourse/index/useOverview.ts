/*
 * Loads the member's courses together with quota, usage and prices, and deletes courses. Each
 * reply is laid over the data already held, which begin as the defaults, so the page can rely on
 * complete objects. Showing the page again, pulling down and deleting a course all load the data
 * anew.
 */
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { Sparse } from '@/core/configuration.dto'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onPullDownRefresh, onShow } from '@/platform/pages'
import { isBotError, messagePayloadOf, postBotData } from '@/utils/assistantReply'
import type { BotCourse, BotCourseOverview } from '../botcourse.dto'

/** Used for fields that the server leaves out. */
const defaults: BotCourseOverview = {
  enabled: 1,
  is_active: 0,
  plan_level: 'basic',
  courses: [],
  quota: { course: 3, group: 3 },
  usage: { course: 0 },
  pricing: { monthly: 0, yearly: 0, yearly_pro: 199 },
}

/** The member's recorded courses, with the limits of the plan. */
export function useOverview() {
  const { data, loaded, failed, load } = usePageData<BotCourseOverview, [], BotCourseOverview>(async (): Promise<BotCourseOverview | ServerReply> => {
    const reply = await core.get<ServerReply>('member.botcourse')
    // An error is returned as it is and never merged into the data.
    if (isBotError(reply))
      return reply
    const [current, changes] = [data.value, messagePayloadOf<Sparse<BotCourseOverview>>(reply)]
    // Nested objects are merged one by one: a reply with only quota.group 10 keeps quota.course at
    // 3. The courses aren't carried over, so a missing list means none.
    return {
      ...current,
      ...changes,
      courses: changes.courses ?? [],
      quota: { ...current.quota, ...changes.quota },
      usage: { ...current.usage, ...changes.usage },
      pricing: { ...current.pricing, ...changes.pricing },
    }
  }, defaults)
  const { runExclusive } = useBusy()

  const remove = ({ id, title }: BotCourse) => runExclusive(async () => {
    // The title is the member's own text. Without `ask`, words about signing in would open the login prompt instead.
    const isConfirmed = await core.confirm(`确认删除课程「${title || '未命名'}」？删除后其转播排程一并停止`, '删除课程', { ask: true })
    if (!isConfirmed || !await postBotData('member.botcourse.delete', { id }))
      return
    core.toast('已删除', undefined, 'success')
    // Loads again instead of removing the row here, so that the usage is renewed along with the
    // list.
    await load()
  })

  onLoad(load)
  // The first load belongs to onLoad. Until it has succeeded, showing the page requests nothing.
  onShow(() => loaded.value && void load())
  onPullDownRefresh(load)

  return { data, loaded, failed, load, remove }
}
