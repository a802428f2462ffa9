// @vitest-environment node
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { OrvaneServer } from '../app'
import { changeMember, findMember } from '../data/members'
import { type Phone, phone, start, callAsVisitor } from '../testing'
import { VerificationCodes } from './verificationCodes'

let app: OrvaneServer
let member: Phone

beforeEach(() => {
  [app, member] = start(1)
})

const signIn = (password: string) => member.post('auth.login', { username: '13800000001', password })

const fresh = { newpassword: 'neu456', confirmpassword: 'neu456' }

// Each row breaks one condition. The second leaves the old password out, and the third switches to
// a verification code but sends an empty one.
it.each([
  [{ ...fresh, oldpassword: 'wrong' }, '原密码不正确'],
  [{ ...fresh }, '原密码不正确'],
  [{ ...fresh, verifytype: 'code', verifycode: '' }, '验证码错误或已失效'],
  [{ ...fresh, oldpassword: 'orvane123', confirmpassword: 'other1' }, '两次输入的密码不一致'],
  [{ oldpassword: 'orvane123', newpassword: '12345', confirmpassword: '12345' }, '登录密码至少6位'],
])('keeps the password for %j', async (fields, message) => {
  expect(await member.post('member.password', fields)).toMatchObject({ type: 'error', message })
  // An error reply alone wouldn't prove that nothing was stored, so the old password still has to
  // work.
  expect(await signIn('orvane123')).toMatchObject({ type: 'success' })
})

it('changes the password with the old one or a verification code', async () => {
  expect(await member.post('member.password', { ...fresh, oldpassword: 'orvane123' })).toMatchObject({ type: 'success' })
  expect(await member.post('member.autosendcode', {})).toMatchObject({ message: { sendtype: 'mobile', account: '138****0001' } })
  const verifycode = app.use(VerificationCodes).latest()['+86 13800000001']
  const newest = { newpassword: 'neu789', confirmpassword: 'neu789', verifytype: 'code', verifycode }
  expect(await member.post('member.password', newest)).toMatchObject({ type: 'success' })
  expect(await signIn('neu456')).toMatchObject({ type: 'error' })
  expect(await signIn('neu789')).toMatchObject({ type: 'success' })
})

// Nine and eleven minutes place the end of a code's life between them.
it.each([[9, 'success'], [11, 'error']])('a verification code that is %i minutes old signs in with %s', async (minutes, type) => {
  const [mobile, regcode] = ['13800000002', '86']
  await callAsVisitor(app, 'auth.code', { mobile, regcode })
  const verifycode = app.use(VerificationCodes).latest()[`+86 ${mobile}`]
  // The argument is evaluated before the mocked value applies, so the clock stops at the current
  // time plus the minutes. This has to follow the sending, or the code would be issued at the
  // later time and not age.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + minutes * 60_000)
  expect(await callAsVisitor(app, 'auth.login', { username: mobile, regcode, mode: 'code', verifycode })).toMatchObject({ type })
})

it('locks an account as soon as the member asks to close it', async () => {
  expect(await member.post('member.cancellation', { reason: ' ' })).toMatchObject({ type: 'error' })
  expect(await signIn('orvane123')).toMatchObject({ type: 'success' })
  // The sign-in above started a new session and ended the earlier one, so the test needs a phone
  // with a running session again.
  member = phone(app, 1)
  await member.post('member.cancellation', { reason: '换号了' })
  expect(await member.get('member.setting')).toMatchObject({ error_code: 'SESSION_INVALIDATED' })
  expect(await signIn('orvane123')).toMatchObject({ type: 'error' })
})

describe('rate limits', () => {
  const signInAs = (username: string, password: string) => callAsVisitor(app, 'auth.login', { username, password })

  it('make a member wait after a few wrong passwords, also parallel ones, while others can sign in', async () => {
    // Sent together, because a limit that counted only finished attempts could let all eight
    // through. Five are free, and the other three meet the wait.
    const replies = await Promise.all(Array.from({ length: 8 }, () => signInAs('13800000001', 'guess')))
    expect(replies.filter(({ message }) => message === '账号或密码错误')).toHaveLength(5)
    // Even the right password is refused, and under the member's other name, so the count belongs
    // to the account and not to the text typed.
    expect(await signInAs('linxiaoyu', 'orvane123')).toMatchObject({ type: 'error', message: expect.stringMatching('秒后再试') })
    expect(await signInAs('13800000002', 'orvane123')).toMatchObject({ type: 'success' })
  })

  it('let others at the same address sign in after 25 wrong passwords', async () => {
    // Each guess names another number, with endings from 1000 to 1024, so only the count of the
    // address grows, to 25 of its 100 free attempts.
    for (let guess = 0; guess < 25; guess++)
      expect(await signInAs(`1380000${1000 + guess}`, 'guess')).toMatchObject({ message: '账号或密码错误' })
    expect(await signInAs('13800000002', 'orvane123')).toMatchObject({ type: 'success' })
  })

  it('stop a search for registered numbers', async () => {
    // No number repeats, so the limit must span numbers: of 120 lookups, 20 are refused.
    const replies = await Promise.all(Array.from({ length: 120 }, (_, index) => callAsVisitor(app, `auth/getavatar&username=1380000${1000 + index}`)))
    expect(replies.filter(({ message }) => message === '操作过于频繁，请稍后再试')).toHaveLength(20)
  })

  it('a code only signs in the account with that mobile number, not one whose name looks the same', async () => {
    const [mobile, regcode] = ['88888888', '852']
    // `findByName` falls back to the user name, so these digits would lead to member 2 although
    // the code went to a phone number.
    changeMember(app.data, findMember(app.data, 2)!, { userid: mobile })
    await callAsVisitor(app, 'auth.code', { mobile, regcode, fromreg: 1 })
    const verifycode = app.use(VerificationCodes).latest()['+852 88888888']
    // Without a code, the errors below would come for the wrong reason.
    expect(verifycode).toBeTruthy()
    expect(await callAsVisitor(app, 'auth.login', { username: mobile, regcode, mode: 'code', verifycode })).toMatchObject({ type: 'error' })
    expect(await callAsVisitor(app, 'auth.resetpassword', { mobile, regcode, password: 'stolen1', verifycode })).toMatchObject({ type: 'error' })
  })

  it('stop codes to one number after ten, while other numbers get theirs', async () => {
    const ask = (mobile: string) => callAsVisitor(app, 'auth.code', { mobile, regcode: '86', fromreg: 1 })
    const replies = await Promise.all(Array.from({ length: 11 }, () => ask('13912345678')))
    expect(replies.filter(({ type }) => type === 'success')).toHaveLength(10)
    // Only the last digit differs, so the limit must be kept per number.
    expect(await ask('13912345679')).toMatchObject({ type: 'success' })
  })
})

it('a visitor can only upload a file as small as a profile picture', async () => {
  // The header declares 20 MiB while the body is a single byte, so the refusal has to come from
  // the declared length.
  const headers = { 'content-type': 'multipart/form-data; boundary=x', 'content-length': String(20 * 1024 * 1024) }
  const reply = await app.fetch(new Request('http://localhost/api/m/velmora?i=1&r=attach.upload', { method: 'POST', headers, body: 'x' }))
  expect(await reply.json()).toMatchObject({ type: 'error', message: '文件过大，请重新选择' })
})

// Converting the first sender to text throws, because its `toString` isn't a function. The second
// host turns into credentials once placed in a URL, which `Request` rejects with an error.
it.each([
  ['a sender that isn\'t text', { fromId: { toString: 1 } }, {}],
  ['a host with credentials', {}, { host: 'a:b@c' }],
])('the server survives a handshake with %s', async (_, frame, headers) => {
  const http = createServer()
  app.attach(http)
  await once(http.listen(0), 'listening')
  const socket = new WebSocket(`ws://localhost:${(http.address() as AddressInfo).port}/socket`, { headers })
  await once(socket, 'open')
  socket.send(JSON.stringify({ Method: 'User/Connect', ...frame }))
  // A deliberate close carries code 1000 and a reason; a connection that just dropped would give
  // 1006.
  expect(await once(socket, 'close')).toEqual([1000, Buffer.from('signature')])
  http.close()
})
