// @vitest-environment node
import { expect, it } from 'vitest'
import { createApp } from '../app'
import { phone } from '../testing'
import { ComputerSignIns } from './computerSignIns'

it('signs a computer in once, for the member who scanned its code', async () => {
  const app = createApp()
  const [member, other] = [phone(app, 1), phone(app, 2)]
  const code = app.use(ComputerSignIns).createCode()
  const ask = () => member.get<{ data: string }>('member/scancode', { data: code })
  const confirm = (who: typeof member, hash: string) => who.post('member/scancode', { hash, confirmlogin: 'true' })

  // The code on the screen isn't a hash, so confirming with it directly finds no request.
  expect(await confirm(member, code)).toMatchObject({ type: 'error' })
  // The wrong member's attempt also spends the hash, which is why the next step has to ask for a
  // new one.
  expect(await confirm(other, (await ask()).data)).toMatchObject({ type: 'error' })
  const { data } = await ask()
  expect(await confirm(member, data)).toMatchObject({ type: 'success' })
  expect(app.use(ComputerSignIns).confirmedBy(code)).toBe(1)
  expect(await confirm(member, data)).toMatchObject({ type: 'error' })
  // The code now holds uid 1 instead of 0, so no further hash is issued.
  expect(await ask()).toMatchObject({ type: 'error' })
})
