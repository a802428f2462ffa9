/*
 * Decides how a viewer gets into a group and carries it out. doJoinGroup sorts out payment limits,
 * applications and the position first; only then does join post the request and act on the reply.
 * The whole course, including a confirmed repeat, runs inside one runExclusive call.
 */
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { payForJoining } from '../joinOrder'
import { joinPlace } from '../joinPlace'
import type { GroupDetail } from './useGroupDetail'

/** Joins the group: directly, with an application, or after a payment. */
export function useJoining({ gid, invitation, data, initData }: GroupDetail) {
  const { busy: submiting, runExclusive } = useBusy()

  const doJoinGroup = () => runExclusive(async () => {
    const group = data.value?.group
    if (!group)
      return
    const isPaid = group.fee > 0
    if (isPaid && core.guardIosProductPayment())
      return
    const { invite_uid, invite_source } = invitation
    // Only free groups open the application page here. A group with a fee of 9.9 and joinaudit 1
    // goes on to the request, whose reply can lead to the payment.
    if (!isPaid && group.joinaudit) {
      core.navito('group/join', { gid: gid.value, fromuid: invite_uid, invite_uid, invite_source })
      return
    }
    const place = await joinPlace(group.localjoin_mode)
    if (place)
      await join(place)
  })

  async function join(extra: object): Promise<void> {
    const reply = await core.post<ServerReply>('group/join', { gid: gid.value, ...invitation, ...extra })
    const { message, type, redirect } = reply
    if (type === 'overlimit') {
      // The repeat passes on everything in extra, so the position isn't asked for again.
      if (!core.guardIosProductPayment() && await core.confirm(String(message), '加群提示'))
        await join({ ...extra, overjoinconfirm: 1 })
      return
    }
    if (payForJoining(reply))
      return
    // An info reply reloads the details as well, but is shown as an error and keeps its redirect,
    // whereas a success stays on this page.
    if (type === 'success' || type === 'info')
      await initData()
    core.toast(String(message ?? ''), type === 'success' ? undefined : redirect, type === 'info' ? 'error' : type)
  }

  return { submiting, doJoinGroup }
}
