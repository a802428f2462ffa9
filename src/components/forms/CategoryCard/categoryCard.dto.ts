/** A category with those below it, which some servers list by id. */
export interface Category {
  id: number
  name: string
  children?: { id: number, name: string }[] | Record<string, { id: number, name: string }>
}
