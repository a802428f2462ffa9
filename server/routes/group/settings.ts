/*
 * Serves the form for creating or editing a group and stores what it sends back. On GET, a request
 * without gid is first checked against the creation limits and then gets the empty form, while one
 * with gid gets the current settings of a managed group. On other methods, a gid saves that group
 * and its absence creates a new one. The same rule, gid 0 means a new group, decides in both
 * directions.
 */
import type { GroupSettingsReply } from '../../../src/core/groups/groups.dto'
import type { GroupCreateData } from '../../../src/page-group/create/groupCreate.dto'
import { balanceOf } from '../../data/accounts'
import { managedGroup } from '../../groups/access'
import { createGroup } from '../../groups/createGroup'
import { exposure, prices } from '../../groups/exposure'
import { checkMayCreate } from '../../groups/groupLimits'
import { saveGroup, groupSettingsOf, readSettings } from '../../groups/settings'
import { allowanceOf } from '../../members/allowances'
import { isVip } from '../../members/memberGroups'
import type { Call, Routes } from '../../routing'
import { isRecord, Refusal, signedIn, success, text, whole } from '../../routing'

const creation = { pricetext: '', agreement: '' }

function settings(call: Call): GroupSettingsReply {
  const me = signedIn(call)
  const { data } = call
  // Balances are kept in hundredths, so a stored 1250 is shown as 12.5.
  const member = { ...creation, confirmtext: '', joinfee: 1, credit1: balanceOf(data, me.uid, 'credit1') / 100 }
  if (!whole(call.params.gid))
    return { ...member, title: '创建群组', getpos: true, group: { id: 0 } }
  const { group } = managedGroup(call)
  // Only VIP members have free refreshes; for others the allowance is not looked up and counts as
  // 0.
  const free = isVip(me) ? allowanceOf(data, me, 'groups').remaining : 0
  return {
    ...member,
    title: '群管理',
    getpos: false,
    group: { id: group.id, uid: group.uid, ...groupSettingsOf(group), ...exposure(group) },
    groupPic: group.pic,
    description_img: group.description_img,
    buy_expose: group.exposed_until > Date.now() / 1000,
    ...prices,
    refresh_limit: free,
    userInfo: { is_vip: isVip(me), free_refresh_times: free },
  }
}

function create(call: Call, fields: Record<string, unknown>) {
  const me = signedIn(call)
  // The empty pic and description_img stand for the current values that a new group does not have
  // yet. Name and pic are taken out because they are required, and everything else goes on in
  // changes.
  const { name, pic, ...changes } = readSettings(call, fields, { pic: '', description_img: '' })
  // A missing name is reported before a missing picture, so a form without both asks for the name
  // first.
  if (!name || !pic)
    throw new Refusal(name ? '请上传群组头像' : '请输入群组名称')
  const { id } = createGroup(call.data, me, { ...changes, name, pic, noticedate: changes.notice ? Date.now() : 0 })
  return success('创建成功', { redirect: `dialog/index?cid=${id}&type=group` })
}

export const routes: Routes = {
  'group/save'(call): unknown {
    const { mode, data: fields, gid } = call.params
    const me = signedIn(call)
    // Refuses before the member fills in the form.
    if (call.method === 'GET' && !whole(gid))
      checkMayCreate(call.data, me, 'member/vip')
    // The friend mode needs just the texts and title, so it skips the balance and the group
    // settings.
    if (call.method === 'GET')
      return text(mode) === 'friend' ? { ...creation, title: '创建群组', getpos: false } satisfies GroupCreateData : settings(call)
    // Only the detail mode can store anything, and fields must be an object before readSettings or
    // saveGroup works on it.
    if (text(mode) !== 'detail' || !isRecord(fields))
      throw new Refusal('参数错误')
    return whole(gid) ? saveGroup(call, managedGroup(call).group, fields) : create(call, fields)
  },
}
