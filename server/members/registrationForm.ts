/*
 * Describes the registration form and handles what it sends. `registerByMobile` runs through the
 * checks, and each failure throws before anything about the new member is stored. Only then does
 * it create the member and sign them in, so the reply already carries a session.
 */
import type { SignInConfig, SignInReply } from '../../src/pages/auth/index/auth.dto'
import type { Call } from '../routing'
import { isRecord, Refusal, success, text, whole } from '../routing'
import { findByMobile, isMobile, mobileOf, regcodeOf } from '../signIn/mobileNumbers'
import { signIn } from '../signIn/sessions'
import { isSentCode } from '../signIn/verification'
import { checkedAvatar, checkedNickname, checkedProfile, findInviter, register } from './registration'

/** The settings and fields of the registration form. */
export const registration = {
  register: true,
  registermethod: '手机号',
  regMethods: { mobile: '手机号' },
  forceLocation: true,
  invitaCode: 1,
  formFields: [
    { id: 'gender', type: 'radio', name: '性别', value: '0', items: [{ value: 1, label: '男' }, { value: 2, label: '女' }, { value: 0, label: '保密' }] },
    { id: 'birthday', type: 'date', name: '生日', desc: '请选择您的生日', end: '2015-12-31' },
    { id: 'reside', type: 'city', name: '所在地', desc: '请选择您的所在地', field: 'dist' },
  ],
} satisfies Partial<SignInConfig>

/**
 * `password` goes to `register` as it is, so its length must have been checked by the caller.
 */
export function registerByMobile(call: Call, password: string): SignInReply {
  const { params, data } = call
  const regcode = regcodeOf(params)
  const username = text(params.username)
  if (!isMobile(username, regcode))
    throw new Refusal(`用户名仅限${registration.registermethod}`)
  if (findByMobile(data, username, regcode))
    throw new Refusal('该手机号已注册，请直接登录')
  // These checks throw on invalid input, except for `findInviter`, which gives undefined for an
  // unknown inviter.
  const nickname = checkedNickname(params.nickname)
  const avatar = checkedAvatar(call, params.avatar)
  const profile = checkedProfile(params.profile)
  const inviter = findInviter(data, params.fromuid)
  // The code is checked last, because it works only once and the member may have to correct another field first.
  if (!isSentCode(call, username, regcode, params.verifycode))
    throw new Refusal('验证码错误或已失效')

  // Gender is converted leniently: '2' becomes 2, while a value such as 3 is stored as 0 instead
  // of stopping the registration.
  const gender = isRecord(params.profile) ? whole(params.profile.gender) : 0
  const member = register(data, {
    ...avatar,
    ...profile,
    mobile: mobileOf(username, regcode),
    regcode,
    password,
    nickname,
    gender: [1, 2].includes(gender) ? gender : 0,
  }, inviter)
  // An invitation by a member who can't be found doesn't undo the registration, but the text tells
  // the newcomer. Without a `fromuid`, the usual text appears.
  const isLost = whole(params.fromuid) > 0 && !inviter
  return success(isLost ? '注册成功，但没有找到邀请码对应的会员' : '注册成功', { redirect: 'home', member: signIn(data, member) })
}
