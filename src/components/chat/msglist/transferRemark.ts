import { textOf } from '@/shared/values'

const amount = '\\d+(?:\\.\\d+)?'
const fees = new RegExp(`(?:·\\s*)?发\\s*${amount}\\s*·\\s*手续费\\s*${amount}\\s*·\\s*实收\\s*${amount}\\S*$`)

/** The sender's remark without the summary of the fees that the server appends. */
export function transferRemark(remark: unknown): string {
  return textOf(remark).replace(fees, '').trim()
}
