import type { Category } from './categoryCard.dto'

/*
 * A selection is a list of codes: "3" for the whole category 3, "3_12" for its child 12 only. One list may hold codes of
 * several categories.
 */

export const childrenOf = (parent?: Category) => Object.values(parent?.children ?? {})

const isOf = (parent: number) => (code: string) => code === String(parent) || code.startsWith(`${parent}_`)

export const without = (codes: string[], parent: number) => codes.filter(code => !isOf(parent)(code))

/** Selects a whole category, instead of single children. */
export const withWhole = (codes: string[], parent: number) => [...without(codes, parent), String(parent)]

export const isWhole = (codes: string[], parent: number) => codes.includes(String(parent)) && !codes.some(code => code.startsWith(`${parent}_`))

export function toggled<Value>(list: Value[], value: Value): Value[] {
  return list.includes(value) ? list.filter(other => other !== value) : [...list, value]
}

export const withChild = (codes: string[], parent: number, child: number) => toggled(codes.filter(code => code !== String(parent)), `${parent}_${child}`)
