import { ref, watch } from 'vue'
import { takeValue, type ProfileRecord } from '@/components/forms/diyform/answers'
import type { FieldValue, FormField } from '@/components/forms/diyform/fields'

/** Stores an answer in the format of the registration: a birthday as three numbers, the blood type "其它" as an empty text. */
export function takeAnswer(field: FormField, answer: FieldValue, profile: ProfileRecord): void {
  takeValue(field, answer, profile)
  if (field.type === 'date' && answer.id === 'birthday') {
    const [birthyear, birthmonth, birthday] = String(answer.value).split('-').map(Number)
    Object.assign(profile, { birthyear, birthmonth, birthday })
  }
  if (answer.id === 'bloodtype' && answer.value === '其它')
    profile.bloodtype = ''
}

/** The profile fields that the server adds to the registration form. */
export function useProfile(requestedFields: () => FormField[]) {
  const formFields = ref<FormField[]>([])
  let profile: ProfileRecord = {}
  let known = ''

  // The configuration is loaded again each time the page is shown. Keep the answers if the fields are the same.
  watch(requestedFields, (fields) => {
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
      takeAnswer(field, value, profile)
  }

  return { formFields, onFormChange, answers: () => profile }
}
