import type { MerchantCategory } from './stores.dto'

/** An option of the picker. `children` are the options of its second column. */
export interface CategoryChoice {
  text: string
  value: number
  children?: CategoryChoice[]
}

export const allCategories = '全部分类'

/** The value 0 stands for all categories, or for the whole category of the first column. */
export function initCate(categorys: MerchantCategory[] = []): CategoryChoice[] {
  if (!categorys.length)
    return []
  return [
    { text: allCategories, value: 0, children: [{ text: allCategories, value: 0 }] },
    ...categorys.map(({ id, name, subCates }) => ({
      text: name,
      value: id,
      children: [{ text: `全部${name}`, value: 0 }, ...subCates.map(sub => ({ text: sub.name, value: sub.id }))],
    })),
  ]
}

/** The category at the selected indexes of the two columns. `tid` is its id, 0 for all. */
export function chosenCategory(list: CategoryChoice[], [first = 0, second = 0]: number[]): { tid: number, name: string } {
  const category = list[first]
  const choice = category?.children?.[second]
  if (!category || !choice)
    return { tid: 0, name: allCategories }
  return second
    ? { tid: choice.value, name: `${category.text}·${choice.text}` }
    : { tid: category.value, name: choice.text }
}
