import type { Region } from '../citypicker/regions'

interface FieldText {
  /** key of the value in the page's record */
  id: string
  name?: string
  /** placeholder or hint while there is no value */
  desc?: string
  class?: string
}

interface SubField extends FieldText {
  value?: string
  /** type of the input */
  field?: string
}

interface RadioOption {
  value: string | number
  label: string
}

/** A form field as the server describes it. The page also keeps the value in it. */
export interface FormField extends FieldText {
  type: 'input' | 'inputInline' | 'radio' | 'date' | 'picker' | 'tags' | 'city' | (string & {})
  value?: string | number | Region
  /** input: type of the input; date: "day", "month" or "year"; city: the deepest level */
  field?: string
  /** inputInline: sub-fields; radio: options; picker and tags: texts */
  items?: SubField[] | RadioOption[] | string[]
  /** picker: position of the chosen item */
  valueKey?: number
  /** range of the dates, "1950-01-01" */
  start?: string
  end?: string
  /** several tags may be chosen */
  multi?: boolean
  province?: string
  city?: string
  dist?: string
  /** inputInline: placeholder after "请输入" */
  val?: string
}

export interface FieldValue {
  id: string
  type: string
  /** position of the field in the form */
  index: number
  value: string | number | Region
  /** position of the chosen item or of the sub-field */
  valueKey?: number
}

export const subFields = (field: FormField) => (field.items ?? []) as SubField[]
export const options = (field: FormField) => (field.items ?? []) as RadioOption[]
export const texts = (field: FormField) => (field.items ?? []) as string[]
