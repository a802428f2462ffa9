/** Removes trailing zeros from an amount. Other texts are returned unchanged. */
export function formatAmountLabel(value: unknown): string {
  const number = Number.parseFloat(String(value))
  return Number.isFinite(Number(value)) && Number.isFinite(number) ? String(number) : String(value)
}
