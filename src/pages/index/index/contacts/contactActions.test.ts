/*
 * Checks that when two friends are tapped in quick succession, only the second is dialled, even
 * though the first answer arrives last. The test holds both replies back and releases them in
 * reverse order.
 */
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { dial } from '@/platform/device'
import { type KnownContact, useContact } from './contactActions'

vi.mock('@/platform/device', async original => ({ ...await original<object>(), dial: vi.fn() }))

it('calls only the friend who was tapped last, whose number may come first', async () => {
  const answers: ((reply: object) => void)[] = []
  // Each request stays open until its entry in `answers` is called.
  vi.spyOn(core, 'get').mockImplementation(() => new Promise(resolve => answers.push(resolve as never)))
  const friend = (fuid: number) => ({ fuid, contact_status: { phone_allowed: 1, wechat_allowed: 0 } }) as KnownContact
  const taps = [useContact(friend(2), 'phone'), useContact(friend(3), 'phone')]
  answers[1]!({ contact_info: '13800000003' })
  answers[0]!({ contact_info: '13800000002' })
  await Promise.all(taps)
  expect(vi.mocked(dial).mock.calls).toEqual([['13800000003']])
})
