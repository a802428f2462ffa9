/*
 * Shows members their own account data and saves one field of it per call. A GET returns the page.
 * Any other call names a field in `setkey`, whose entry in `accountFields` turns `setvalue` into
 * the change that `changeMember` stores. A new nickname or avatar is also passed to
 * `recordProfileChange` once it is stored.
 */
import type { AccountProfile } from '../../../src/page-member/account/account.dto'
import { memberQrCodeUrl } from '../../base/qrCodes'
import type { Member } from '../../data/members'
import { changeMember, findMember } from '../../data/members'
import { networkCircles } from '../../data/networkCircles'
import { accountFields } from '../../members/accountFields'
import { recordProfileChange } from '../../members/contacts'
import { memberGroupOf } from '../../members/memberGroups'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'
import { maskedMobile } from '../../signIn/mobileNumbers'

/**
 * Fills the page from the member's row, with the mobile number in masked form only. The rows in
 * `profiles` are optional: the birthday needs a birth year, so 1990, 5 and 2 give 1990年5月2日, and
 * the inviter's row needs an inviter who can be found.
 */
function accountPage({ data }: Call, member: Member): AccountProfile {
  const { uid, nickname, userid, avatar, gender, email, bio, crowd } = member
  const { birthyear, birthmonth, birthday, resideprovince, residecity, residedist } = member
  const inviter = findMember(data, member.inviter)
  return {
    title: '个人信息',
    userinfo: {
      uid,
      nickname,
      userid,
      avatar,
      group: { title: memberGroupOf(member).title },
      mobile: maskedMobile(member.mobile),
      gender,
      email,
      bio,
      resideprovince,
      residecity,
      residedist,
    },
    qrcode: memberQrCodeUrl(uid),
    userid: 'Orvane号',
    cutenumber: 'member/cutenumber',
    profiles: [
      ...birthyear ? [{ title: '生日', value: `${birthyear}年${birthmonth}月${birthday}日`, url: '', extra: '' }] : [],
      ...inviter ? [{ title: '邀请人', value: inviter.nickname, url: '', extra: '' }] : [],
    ],
    verifycode: true,
    creditswitch: true,
    crowd_category_id: crowd,
    crowd_category_name: networkCircles.find(({ id }) => id === crowd)?.name ?? '',
    crowd_categories: networkCircles.map(({ id, name }) => ({ id, name })),
  }
}

export const routes: Routes = {
  'member/account'(call) {
    const member = signedIn(call)
    if (call.method === 'GET')
      return accountPage(call, member)

    const key = text(call.params.setkey)
    // Only the table's own keys count, so an inherited name such as `constructor` is refused like
    // an unknown field.
    const change = Object.hasOwn(accountFields, key) ? accountFields[key] : undefined
    if (!change)
      throw new Refusal('该信息不能在此修改')
    // Applies to all fields alike, before the field's own function sees the value.
    if (!text(call.params.setvalue))
      throw new Refusal('内容不能为空')
    // The function gets the raw value, not the text tested above, along with the member and the
    // call.
    changeMember(call.data, member, change(call.params.setvalue, member, call))
    if (key === 'nickname' || key === 'avatar')
      recordProfileChange(call.data, member.uid)
    return success('保存成功')
  },
}
