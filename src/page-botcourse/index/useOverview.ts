import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { Sparse } from '@/core/configuration.dto'
import { onLoad, onPullDownRefresh, onShow } from '@/platform/pages'
import { isRefused, payloadOf, tellBot } from '@/utils/assistantReply'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import type { BotCourse, BotCourseOverview } from '../botcourse.dto'

/** What holds as long as the server hasn't said otherwise. */
const usual: BotCourseOverview = {
  enabled: 1,
  is_active: 0,
  plan_level: 'basic',
  courses: [],
  quota: { course: 3, group: 3 },
  usage: { course: 0 },
  pricing: { monthly: 0, yearly: 0, yearly_pro: 199 },
}

/** The recorded courses of a member, and what the plan allows. */
export function useOverview() {
  const { data, loaded, failed, load } = usePageData<BotCourseOverview, [], BotCourseOverview>(async (): Promise<BotCourseOverview | ServerReply> => {
    const reply = await core.get<ServerReply>('member.botcourse')
    if (isRefused(reply))
      return reply
    const [held, given] = [data.value, payloadOf<Sparse<BotCourseOverview>>(reply)]
    return {
      ...held,
      ...given,
      courses: given.courses ?? [],
      quota: { ...held.quota, ...given.quota },
      usage: { ...held.usage, ...given.usage },
      pricing: { ...held.pricing, ...given.pricing },
    }
  }, usual)
  const { alone } = useBusy()

  const remove = ({ id, title }: BotCourse) => alone(async () => {
    // A title may speak of signing in, too.
    const isSure = await core.confirm(`确认删除课程「${title || '未命名'}」？删除后其转播排程一并停止`, '删除课程', { ask: true })
    if (!isSure || !await tellBot('member.botcourse.delete', { id }))
      return
    core.toast('已删除', undefined, 'success')
    await load()
  })

  onLoad(load)
  onShow(() => loaded.value && void load())
  onPullDownRefresh(load)

  return { data, loaded, failed, load, remove }
}
