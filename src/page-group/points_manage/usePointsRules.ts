import { reactive, ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'
import { dataOf } from '@/utils/requests/replyPayload'
import type { PointsRules, PointsRulesReply } from '../points/points.dto'
import { successOf } from '../points/pointsReply'

/** The rules while they are edited: numbers are the entered texts. A rule that the server hasn't sent isn't saved either. */
type Draft = { [Field in keyof PointsRules]?: PointsRules[Field] extends number ? string : PointsRules[Field] }

type Reply = PointsRulesReply<Partial<PointsRules>>

/** The fields of the form. All others, such as the available stock, may hold any text. */
const isEditable = (name: string) => /_points$|^exchange_rate_/.test(name)

export function usePointsRules(gid: () => number) {
  const rules = reactive({}) as Draft
  /** whether points are enabled on the server, regardless of unsaved edits */
  const isOn = ref(false)
  const unsaved = useUnsaved(() => rules)
  const { busy, runExclusive } = unsaved

  const { loaded, failed, load: fetch } = usePageData(async () => dataOf(await core.post<Reply | ServerReply>('group/pointsrules', { gid: gid() }, { requestid: newId() })))

  /** True for managers. Other members are sent to their own points page. */
  async function load(): Promise<boolean> {
    const reply = await fetch() as Reply | undefined
    if (!reply)
      return false
    if (!reply.isAdmin) {
      core.navito('group/points', { gid: gid(), uid: core.userinfo.uid }, inPlace)
      return false
    }
    for (const [name, value] of Object.entries(reply.rules))
      Object.assign(rules, { [name]: typeof value === 'number' ? String(value) : value })
    isOn.value = !!rules.status
    unsaved.markSaved()
    return true
  }

  const save = () => runExclusive(async () => {
    if (Object.entries(rules).some(([name, value]) => typeof value === 'string' && isEditable(name) && !/^\s*\d*\s*$/.test(value))) {
      core.toast('请输入有效分值')
      return
    }
    const sent = unsaved.written()
    const status = !!rules.status
    if (!successOf(await core.post<ServerReply>('group/pointsrules', { gid: gid(), rules, save: true })))
      return
    isOn.value = status
    unsaved.markSaved(sent)
    core.toast('规则已更新')
  })

  return { rules, isOn, loaded, failed, load, busy, save }
}
