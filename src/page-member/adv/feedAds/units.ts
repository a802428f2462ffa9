export const MINI_PROGRAM_AD_UNIT_PATTERN = /^adunit-[\w-]{1,128}$/

/** Reads advert units of the mini program from a text or a list of texts, and lists invalid ones separately. */
export function normalizeMiniProgramAdUnits(input: unknown): { values: string[], invalid: string[] } {
  const pieces = [input].flat().flatMap(element =>
    element === null || typeof element === 'object' ? [] : String(element ?? '').split(/[,，;；\r\n]+/))
  const units = [...new Set(pieces.map(piece => piece.trim()).filter(Boolean))]
  const isValid = (unit: string) => MINI_PROGRAM_AD_UNIT_PATTERN.test(unit)
  return { values: units.filter(isValid), invalid: units.filter(unit => !isValid(unit)) }
}
