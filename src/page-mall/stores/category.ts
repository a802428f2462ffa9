import type { MerchantCategory } from './stores.dto'

/** One entry of a wheel. The second wheel follows the first. */
export interface CategoryChoice {
  text: string
  value: number
  children?: CategoryChoice[]
}

export const everything = '全部分类'

/** 0 stands for all: of everything, or of the category on the first wheel. */
export function initCate(categorys: MerchantCategory[] = []): CategoryChoice[] {
  if (!categorys.length)
    return []
  return [
    { text: everything, value: 0, children: [{ text: everything, value: 0 }] },
    ...categorys.map(({ id, name, subCates }) => ({
      text: name,
      value: id,
      children: [{ text: `全部${name}`, value: 0 }, ...subCates.map(sub => ({ text: sub.name, value: sub.id }))],
    })),
  ]
}

/** What the positions of the two wheels stand for, as the page and the server call it. */
export function chosenCategory(list: CategoryChoice[], [first = 0, second = 0]: number[]): { tid: number, name: string } {
  const category = list[first]
  const choice = category?.children?.[second]
  if (!category || !choice)
    return { tid: 0, name: everything }
  return second
    ? { tid: choice.value, name: `${category.text}·${choice.text}` }
    : { tid: category.value, name: choice.text }
}
