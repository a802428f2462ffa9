import { ref, watch } from 'vue'
import type { Region } from '@/components/citypicker/regions'
import { subFields, type FieldValue, type FormField } from '@/components/diyform/fields'

export type ProfileRecord = Record<string, unknown>

/** The list of a multiple choice, joined by ",", with one tag more or less. */
function toggled(value: FormField['value'], tag: string): string {
  const tags = value ? String(value).split(',') : []
  return (tags.includes(tag) ? tags.filter(other => other !== tag) : [...tags, tag]).join(',')
}

/** Takes what the form reports into the field, and what it says about the member into the profile. */
export function takeValue(field: FormField, { id, value, valueKey }: FieldValue, profile: ProfileRecord): void {
  const before = field.value
  field.value = value

  if (field.type === 'tags' && field.multi) {
    field.value = profile[id] = toggled(before, String(value))
    return
  }
  if (field.type === 'date' && id === 'birthday') {
    const [birthyear, birthmonth, birthday] = String(value).split('-').map(Number)
    Object.assign(profile, { birthyear, birthmonth, birthday })
    return
  }
  if (field.type === 'city') {
    const { province, city, dist } = value as Region
    const hasDistrict = (field.field || 'dist') === 'dist'
    Object.assign(field, { province, city, ...hasDistrict && { dist } })
    Object.assign(profile, { resideprovince: province, residecity: city, ...hasDistrict && { residedist: dist } })
    return
  }
  if (field.type === 'picker')
    field.valueKey = valueKey
  const subField = field.type === 'inputInline' && subFields(field)[valueKey ?? -1]
  if (subField)
    subField.value = String(value)
  profile[id] = id === 'bloodtype' && value === '其它' ? '' : value
}

/** The server's own questions to a new member. */
export function useProfile(asked: () => unknown[]) {
  const formFields = ref<FormField[]>([])
  let profile: ProfileRecord = {}
  let known = ''

  // The configuration comes anew each time that the page shows; the same questions keep their answers.
  watch(asked, (fields) => {
    const text = JSON.stringify(fields)
    if (text === known)
      return
    known = text
    profile = {}
    formFields.value = JSON.parse(text) as FormField[]
  }, { immediate: true })

  function onFormChange(value: FieldValue) {
    const field = formFields.value[value.index]
    if (field)
      takeValue(field, value, profile)
  }

  return { formFields, onFormChange, answers: () => profile }
}
