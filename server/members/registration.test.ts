// @vitest-environment node
import { beforeEach, describe, expect, it } from 'vitest'
import type { SessionUser } from '../../src/core/session.dto'
import type { FundsLog } from '../../src/page-credit/record/creditRecord.dto'
import type { OrvaneServer } from '../app'
import { balanceOf } from '../data/accounts'
import { findMember } from '../data/members'
import { VerificationCodes } from '../signIn/verificationCodes'
import { phone, send, start, callAsVisitor } from '../testing'

type Fields = Record<string, unknown>
/**
 * Extends `Fields`, so that a reply can be spread into the body of the next step.
 */
interface Reply extends Fields { message?: string, member?: SessionUser }

let app: OrvaneServer

beforeEach(() => {
  [app] = start()
})

/**
 * Calls without a session, as registration and sign-in happen before there is one.
 */
const ask = (route: string, body: Fields) => callAsVisitor<Reply>(app, route, body)
/**
 * Looks up the newest code by country code and number, with a space between them. It has to be
 * called after a code was requested for that number.
 */
const codeOf = (mobile: string) => app.use(VerificationCodes).latest()[`+86 ${mobile}`]
/**
 * Returns the stored member whom the reply has signed in, not just the uid. A reply without a
 * member is looked up as uid 0.
 */
const uidOf = (reply: Reply) => findMember(app.data, reply.member?.uid ?? 0)

describe('a registration', () => {
  const mobile = '13912345678'
  const newcomer = { username: mobile, password: 'secret1', nickname: '新人', fromuid: 3, regcode: '86' }
  const profile = { birthyear: 1990, birthmonth: 5, birthday: 7, resideprovince: '广东省', residecity: '东莞市', residedist: '', gender: '2' }

  // Requests a code first, since `codeOf` reads it while the body is built. The changes are spread
  // last, so that a case can replace any field, the code included.
  async function register(changes: Fields = {}) {
    await ask('auth.code', { mobile, fromreg: 1 })
    return ask('auth.register', { ...newcomer, profile, verifycode: codeOf(mobile), ...changes })
  }

  it('stores the profile, credits the inviter and signs in', async () => {
    // Taken before the registration, because the test checks that the inviter's balance grows, not
    // by how much.
    const before = balanceOf(app.data, 3, 'credit1')
    const reply = await register()
    // The form sends gender as the string '2', and it is stored as a number. `fromuid` ends up as
    // `inviter`.
    expect(uidOf(reply)).toMatchObject({ mobile, nickname: '新人', gender: 2, inviter: 3, birthday: 7, residecity: '东莞市' })
    expect(balanceOf(app.data, 3, 'credit1')).toBeGreaterThan(before)
    expect((await phone(app, 3).get<FundsLog>('credit/record', { op: 'credit1' })).logs[0]).toMatchObject({ invite_nickname: '新人' })
    expect(reply.member?.token).toBeTruthy()
    expect(await ask('auth.login', { username: mobile, password: 'secret1' })).toMatchObject({ type: 'success' })
  })

  // Each case spoils one field of a registration that is otherwise valid, so the message shows
  // which check refused it.
  it.each([
    [{ username: '13800000002' }, '该手机号已注册，请直接登录'],
    [{ verifycode: 'wrong' }, '验证码错误或已失效'],
    [{ password: '12345' }, '登录密码至少6位'],
    [{ avatar: '../orvane.db' }, '图片无效，请重新上传'],
    [{ profile: { ...profile, birthmonth: 2, birthday: 30 } }, '生日无效，请重新选择'],
    [{ profile: { ...profile, residecity: '火星' } }, '所在地无效，请重新选择'],
  ])('is refused for %j, and the code stays valid', async (changes, message) => {
    expect(await register(changes)).toMatchObject({ type: 'error', message })
    // No new code is requested, so success proves that the refused attempt hasn't used up the
    // first one. This body has no profile either, which shows that birthday and residence are
    // optional.
    expect(await ask('auth.register', { ...newcomer, verifycode: codeOf(mobile) })).toMatchObject({ type: 'success' })
  })
})

describe('a provider account', () => {
  const provider = 'weixin'
  // Gets a provider code from the development route, in place of the provider's own sign-in page.
  const authorise = async (account = 0) => (await send(app, '/development/providers', { provider, account })).code
  // Asks for a new provider code each time. `fields` come last, so that a test can send a code of
  // its own.
  const signIn = async (fields: Fields = {}) => ask('auth.quicklogin', { provider, code: await authorise(), ...fields })

  it('becomes a new member with a mobile number, and signs in directly from then on', async () => {
    const mobile = '13912345679'
    // An unknown provider account isn't registered at once: the reply asks whether to bind it to a
    // member. The fields of each reply go back with the next step, which ties the steps together.
    const first = await signIn()
    expect(first).toMatchObject({ needBindAccount: 1 })
    const second = await ask('auth.quicklogin', { ...first, provider, create_new_account: 1 })
    expect(second).toMatchObject({ needBindMobile: 1 })

    // A number that belongs to another member is refused before a code is sent.
    expect(await ask('auth.sendBindCode', { mobile: '13800000002' })).toMatchObject({ message: '该手机号已注册，请更换手机号' })
    await ask('auth.sendBindCode', { mobile })
    // Kept from before the account is bound, to be used once it belongs to a member.
    const asked = await signIn()
    const step = { ...second, provider, mobile, fromuid: 1 }
    expect(await ask('auth.bindMobile', { ...step, verifycode: 'wrong' })).toMatchObject({ type: 'error' })
    // The code still works after the wrong attempt above.
    const done = await ask('auth.bindMobile', { ...step, verifycode: codeOf(mobile) })
    expect(uidOf(done)).toMatchObject({ mobile, inviter: 1 })
    // The earlier reply can't bind the same provider account to a second member. No verification
    // code is sent, so this message also shows that the binding is checked before the code.
    expect(await ask('auth.bindMobile', { ...asked, provider, mobile: '13912345671' })).toMatchObject({ message: '该账号已绑定其他会员，请重新登录' })
    expect((await signIn()).member?.uid).toBe(done.member?.uid)
    // This member has never chosen a password, and an empty one must not sign in.
    expect(await ask('auth.login', { username: mobile, password: '' })).toMatchObject({ message: '账号或密码错误' })
  })

  it('is bound to an existing member with the right password', async () => {
    const asked = await signIn()
    const step = { ...asked, provider, bind_exist_account: 1, bind_username: '13800000002' }
    expect(await ask('auth.quicklogin', { ...step, bind_password: 'wrong' })).toMatchObject({ message: '账号或密码错误' })
    // The reply to the first step remains usable after a wrong password.
    expect((await ask('auth.quicklogin', { ...step, bind_password: 'orvane123' })).member?.uid).toBe(2)
    // Member 1 gets a new provider code, but for the same account, which belongs to member 2 by
    // now.
    expect(await phone(app, 1).post('bind.account', { provider, userinfo: { code: await authorise() } })).toMatchObject({ message: '该微信已绑定其他账号' })
  })

  it('is refused without a valid code of the provider', async () => {
    // The second case sends an `openId` without a code: an id that the client merely states is no
    // proof of authorisation.
    for (const fields of [{ code: 'made up' }, { code: '', openId: 'weixin-1' }])
      expect(await signIn(fields)).toMatchObject({ message: '授权已失效，请重新登录' })
  })
})

it('changes a mobile number only with the old number and a verification code', async () => {
  const chen = phone(app, 2)
  const mobile = '13912345670'
  expect(await chen.post('member.sendcode', { mobile: '13800000001' })).toMatchObject({ message: '该手机号已被其他账号绑定' })
  await chen.post('member.sendcode', { mobile })
  // Both attempts below share this code, so the refusal for the wrong old number must not use it
  // up.
  const wanted = { mobile, verifycode: codeOf(mobile) }
  expect(await chen.post('bind.mobile', { ...wanted, oldmobile: '13800000001' })).toMatchObject({ message: '原手机号不正确' })
  // The old number is also accepted with its country code.
  expect(await chen.post('bind.mobile', { ...wanted, oldmobile: '+8613800000002' })).toMatchObject({ type: 'success' })
  expect(findMember(app.data, 2)?.mobile).toBe(mobile)
})
