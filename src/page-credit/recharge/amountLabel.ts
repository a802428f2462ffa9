/** An amount without idle zeros; a text that is no number stays. */
export function formatAmountLabel(value: unknown): string {
  const number = Number.parseFloat(String(value))
  return Number.isFinite(Number(value)) && Number.isFinite(number) ? String(number) : String(value)
}
