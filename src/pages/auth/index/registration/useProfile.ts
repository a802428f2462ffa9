import { ref, watch } from 'vue'
import { takeValue, type ProfileRecord } from '@/components/forms/diyform/answers'
import type { FieldValue, FormField } from '@/components/forms/diyform/fields'

/** Takes an answer as the registration wants it: a birthday in three numbers, an unusual blood type as none. */
export function takeAnswer(field: FormField, answer: FieldValue, profile: ProfileRecord): void {
  takeValue(field, answer, profile)
  if (field.type === 'date' && answer.id === 'birthday') {
    const [birthyear, birthmonth, birthday] = String(answer.value).split('-').map(Number)
    Object.assign(profile, { birthyear, birthmonth, birthday })
  }
  if (answer.id === 'bloodtype' && answer.value === '其它')
    profile.bloodtype = ''
}

/** The server's own questions to a new member. */
export function useProfile(asked: () => FormField[]) {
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
      takeAnswer(field, value, profile)
  }

  return { formFields, onFormChange, answers: () => profile }
}
