/** A category with its children, which some servers send as an object by id. */
export interface Category {
  id: number
  name: string
  children?: { id: number, name: string }[] | Record<string, { id: number, name: string }>
}
