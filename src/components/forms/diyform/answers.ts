import type { Region } from '../citypicker/regions'
import { subFields, type FieldValue, type FormField } from './fields'

/** The answers of a member, by the ids of the fields. */
export type ProfileRecord = Record<string, unknown>

/** Adds or removes a tag of a multiple choice, whose value is the list of tags joined by ",". */
function toggled(value: FormField['value'], tag: string): string {
  const tags = value ? String(value).split(',') : []
  return (tags.includes(tag) ? tags.filter(other => other !== tag) : [...tags, tag]).join(',')
}

/** Writes a value that the form reports into its field and into the profile. */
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
