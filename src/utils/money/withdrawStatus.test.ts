/*
 * Checks the label for each shape of record: a string in `status_enum` outranks both numbers, and
 * a missing or empty record is under review.
 */
import { expect, it } from 'vitest'
import { mapWithdrawStatus } from './withdrawStatus'

it.each([
  [{ status_enum: 'received', status: 2, paid: 0 }, '已到账'],
  [{ status_enum: 'rejected' }, '已拒绝'],
  [{ status_enum: 'whatever', status: 1, paid: 1 }, '审核中'],
  [{ status: 1, paid: 1 }, '已到账'],
  [{ status: 1 }, '审核中'],
  [{ status: 1, paid: 2 }, '已拒绝'],
  [{ status: -1 }, '已拒绝'],
  [{}, '审核中'],
  [undefined, '审核中'],
])('%o is %s', (record, label) => expect(mapWithdrawStatus(record).label).toBe(label))
