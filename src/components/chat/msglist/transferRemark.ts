const amount = '\\d+(?:\\.\\d+)?'
const fees = new RegExp(`(?:·\\s*)?发\\s*${amount}\\s*·\\s*手续费\\s*${amount}\\s*·\\s*实收\\s*${amount}\\S*$`)

/** What the sender wrote: the server puts a summary of the fees behind it. */
export function transferRemark(remark: unknown): string {
  return String(remark ?? '').replace(fees, '').trim()
}
