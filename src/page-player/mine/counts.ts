/** A count on an author's page: 12000 is "1.2万", 2000 is "2k". */
export function totalText(count = 0): string {
  if (count > 10_000)
    return `${(count / 10_000).toFixed(1).replace('.0', '')}万`
  return count > 1000 ? `${(count / 1000).toFixed(1).replace('.0', '')}k` : String(count)
}
