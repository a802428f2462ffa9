import { reactive, ref } from 'vue'
import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import type { ServerReply } from '@/core/reply.dto'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { granted } from '../points/pointsReply'
import type { PointsRules, PointsRulesReply } from '../points/points.dto'

/** As they are being edited: numbers are what was typed. */
type Draft = { [Field in keyof PointsRules]: PointsRules[Field] extends number ? string : PointsRules[Field] }

/** What is left to exchange for: it isn't written here, and may be a fraction. */
const stock = ['credit1', 'credit2']

export function usePointsRules(gid: () => number) {
  const rules = reactive({}) as Draft
  /** whether points are on, whatever is being edited */
  const isOn = ref(false)
  const { busy, alone } = useBusy()
  const unsaved = useUnsaved(() => rules)

  const { loaded, failed, load: fetch } = usePageData(() => core.post<PointsRulesReply | ServerReply>('group/pointsrules', { gid: gid() }))

  /** Members who don't manage the group have a page of their own. */
  async function load(): Promise<boolean> {
    const reply = await fetch() as PointsRulesReply | undefined
    if (!reply)
      return false
    if (!reply.isAdmin) {
      core.navito('group/points', { gid: gid(), uid: core.userinfo.uid }, inPlace)
      return false
    }
    for (const [name, value] of Object.entries(reply.rules))
      Object.assign(rules, { [name]: typeof value === 'number' ? String(value) : value })
    isOn.value = rules.status
    unsaved.keep()
    return true
  }

  const save = () => alone(async () => {
    if (Object.entries(rules).some(([name, value]) => typeof value === 'string' && !stock.includes(name) && !/^\s*\d*\s*$/.test(value))) {
      core.toast('请输入有效分值')
      return
    }
    if (!granted(await core.post<ServerReply>('group/pointsrules', { gid: gid(), rules, save: true })))
      return
    isOn.value = rules.status
    unsaved.keep()
    core.toast('规则已更新')
  })

  return { rules, isOn, loaded, failed, load, busy, save }
}
