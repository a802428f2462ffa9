import { expect, it } from 'vitest'
import { CountryCallingCodeTable, mainland, regionOf } from './callingCodes'
import { isAccountName, isEmail, isMobileNumber } from './userNames'

it.each([
  ['13800000001', '86', true],
  ['+86013800000001', '86', true],
  ['13800000001', '1', true],
  ['23800000001', '86', false],
  ['138000000011', '86', false],
  ['13800000001\n', '86', false],
  ['5551234567', '1', true],
  ['5551234567', '86', false],
  ['555123', '1', false],
])('%j with the region %s is a mobile number: %s', (name, regcode, yes) => expect(isMobileNumber(name, regcode)).toBe(yes))

it.each([
  ['a.b_c@mail.example.com', true],
  ['a..b@example.com', false],
  ['a@b@example.com', false],
  ['a@example', false],
  ['a@example.info', false],
])('%s is an e-mail address: %s', (name, yes) => expect(isEmail(name)).toBe(yes))

it('checks a very long text quickly', () => {
  // The CPU time of this process, so that a busy machine doesn't matter.
  const start = process.cpuUsage()
  const long = 'a.'.repeat(100_000)
  expect([isEmail(`a@${long}`), isEmail(`${long}!`), isAccountName(long), isMobileNumber('1'.repeat(200_000), '1')]).toEqual([false, false, false, false])
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500)
})

it('has the regions at their positions', () => {
  expect(CountryCallingCodeTable).toHaveLength(241)
  expect(regionOf(CountryCallingCodeTable[237] ?? '')).toEqual(mainland)
  expect(regionOf('刚果 (布)-242')).toEqual({ code: '242', text: '刚果 (布)' })
})
