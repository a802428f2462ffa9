import { ref, watch } from 'vue'
import { takeValue, type ProfileRecord } from '@/components/forms/diyform/answers'
import type { FieldValue, FormField } from '@/components/forms/diyform/fields'

/** The form that filters members. Its values count only while it is open. */
export function useScreening(given: () => FormField[] | undefined, onChange: () => void) {
  const formFields = ref<FormField[]>([])
  const screening = ref(false)
  const profile: ProfileRecord = { gender: 0, online: 0 }
  watch(given, fields => formFields.value = structuredClone(fields ?? []))

  /** The form also reports the initial values of its radios, so the search runs as soon as it opens. */
  function onFormChange(change: FieldValue) {
    const field = formFields.value[change.index]
    if (!field)
      return
    const isTakenBack = field.type === 'tags' && !field.multi && field.value === change.value
    takeValue(field, isTakenBack ? { ...change, value: '' } : change, profile)
    onChange()
  }

  const screens = () => screening.value ? { screens: { ...profile } } : {}
  return { formFields, screening, onFormChange, screens }
}
