import type { Region } from '../citypicker/regions'
import { subFields, type FieldValue, type FormField } from './fields'

/** What a form says about a member, by the ids of its fields. */
export type ProfileRecord = Record<string, unknown>

/** The list of a multiple choice, joined by ",", with one tag more or less. */
function toggled(value: FormField['value'], tag: string): string {
  const tags = value ? String(value).split(',') : []
  return (tags.includes(tag) ? tags.filter(other => other !== tag) : [...tags, tag]).join(',')
}

/** Takes what a form reports into the field, and what it says about the member into the profile. */
export function takeValue(field: FormField, { id, value, valueKey }: FieldValue, profile: ProfileRecord): void {
  if (field.type === 'city') {
    const { province, city, dist } = value as Region
    const hasDistrict = (field.field || 'dist') === 'dist'
    Object.assign(field, { value, province, city, ...hasDistrict && { dist } })
    Object.assign(profile, { resideprovince: province, residecity: city, ...hasDistrict && { residedist: dist } })
    return
  }
  field.value = profile[id] = field.type === 'tags' && field.multi ? toggled(field.value, String(value)) : value
  if (field.type === 'picker')
    field.valueKey = valueKey
  const subField = field.type === 'inputInline' && subFields(field)[valueKey ?? -1]
  if (subField)
    subField.value = String(value)
}
