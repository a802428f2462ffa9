/** Province, city and district as members read them: a city that is a province of its own is named once. */
export function regionParts(...names: (string | undefined)[]): string[] {
  return names.filter((name, index): name is string => Boolean(name) && name !== names[index - 1])
}
