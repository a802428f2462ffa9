/*
 * Checks how `takeAnswer` writes a series of answers into the profile for the registration, and
 * what it keeps in the field itself for display.
 */
import { expect, it } from 'vitest'
import type { ProfileRecord } from '@/components/forms/diyform/answers'
import type { FieldValue, FormField } from '@/components/forms/diyform/fields'
import { takeAnswer } from './useProfile'

const shenzhen = { province: '广东省', city: '深圳市', dist: '南山区' }

// The columns are the name, the field, the answers in their order, the resulting profile and the
// expected part of the field. In the first row "A", "B", "A" leaves "B", since the second "A"
// takes back the first.
it.each<[string, FormField, Partial<FieldValue>[], ProfileRecord, Partial<FormField>]>([
  ['several tags, one taken back', { id: 'likes', type: 'tags', multi: true }, [{ value: 'A' }, { value: 'B' }, { value: 'A' }], { likes: 'B' }, { value: 'B' }],
  ['a single tag', { id: 'job', type: 'tags' }, [{ value: 'A' }, { value: 'B' }], { job: 'B' }, { value: 'B' }],
  ['a birthday', { id: 'birthday', type: 'date' }, [{ value: '1990-05-07' }], { birthyear: 1990, birthmonth: 5, birthday: 7 }, { value: '1990-05-07' }],
  ['another blood type', { id: 'bloodtype', type: 'picker' }, [{ value: '其它', valueKey: 4 }], { bloodtype: '' }, { value: '其它', valueKey: 4 }],
  ['a district', { id: 'reside', type: 'city' }, [{ value: shenzhen }], { resideprovince: '广东省', residecity: '深圳市', residedist: '南山区' }, shenzhen],
  ['a city', { id: 'reside', type: 'city', field: 'city' }, [{ value: shenzhen }], { resideprovince: '广东省', residecity: '深圳市' }, { city: '深圳市' }],
])('keeps %s', (_, field, values, profile, kept) => {
  const answers: ProfileRecord = {}
  // All answers go into the same record, because tags depend on what was chosen before.
  for (const value of values)
    takeAnswer(field, { id: field.id, type: field.type, index: 0, value: '', ...value }, answers)
  expect(answers).toEqual(profile)
  // Compares only the listed properties, as the field also keeps its `id` and `type`.
  expect(field).toMatchObject(kept)
})
