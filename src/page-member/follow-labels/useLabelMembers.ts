/*
 * Runs the two pages that put followed members under a label or take them out, with the page name
 * choosing routes and texts from one table. The label id comes from usePassedLabel, and
 * useFollowees gets it through a getter because it is still 0 during setup. A change posts the
 * selected uids under runExclusive and gives the page a count and message only after the server
 * reports success.
 */
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { useFollowees } from './useFollowees'
import { usePassedLabel } from './usePassedLabel'

const INVALID = '标签无效，请返回重试'

const kinds = {
  'follow-label-mark': { route: 'followlabel/unmarked', action: 'followlabel/assign', nobody: '暂无未标记的关注用户', chooseFirst: '请先勾选关注用户', failed: '标记失败' },
  'follow-label-members': { route: 'followlabel/following', action: 'followlabel/unassign', nobody: '该标签下暂无成员', chooseFirst: '请先勾选要移除的关注用户', failed: '移除失败' },
} as const

/** Adds followed members to a label, or removes them from it. */
export function useLabelMembers(page: keyof typeof kinds) {
  const { route, action, nobody, chooseFirst, failed } = kinds[page]
  const { labelId, labelName } = usePassedLabel(page)
  const followees = useFollowees({ route, labelId: () => labelId.value, nobody })
  const { busy, runExclusive } = useBusy()

  // usePassedLabel registers the onLoad that fills labelId, so it has to be called above this
  // check.
  onLoad(() => {
    if (!labelId.value)
      core.toast(INVALID, 'back', 'error')
  })

  /**
   * Changes the selected members. Returns undefined if nothing was changed. `confirmed` can ask the member to confirm
   * first.
   */
  const change = (confirmed: (count: number) => Promise<boolean>) => runExclusive(async () => {
    const uids = followees.uids.value
    if (!uids.length) {
      core.toast(chooseFirst)
      return
    }
    if (!await confirmed(uids.length))
      return
    // The uids travel as one text: 4 and 9 are sent as "4,9".
    const reply = await core.post<ServerReply | null>(action, { label_id: labelId.value, target_uids: uids.join() }, { failureText: '网络异常，请重试' })
    if (reply?.type === 'success')
      return { count: uids.length, message: String(reply.message || '') }
    core.toast(String(reply?.message || failed), reply?.redirect, reply?.type || 'error')
  })

  return { labelId, labelName, followees, busy, change }
}
