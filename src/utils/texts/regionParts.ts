/** The names of a province, city and district, without repeating the name of a city that is its own province. */
export function regionParts(...names: (string | undefined)[]): string[] {
  return names.filter((name, index): name is string => Boolean(name) && name !== names[index - 1])
}
