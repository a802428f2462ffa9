import { toggled } from '../CategoryCard/categories'
import type { RegionNode } from '../citypicker/regions'

export interface Places {
  resideprovince: string
  residecities: string[]
  residedists: string[]
}

type Chosen = Omit<Places, 'resideprovince'>

/** The districts of the chosen cities, each name once. */
export function districtsOf(cities: RegionNode[], chosen: string[]): string[] {
  const found = chosen.flatMap(name => cities.filter(city => city.name === name)).flatMap(city => city.children ?? [])
  return [...new Set(found.map(({ name }) => name))]
}

/** Selects or deselects a city. The districts of a deselected city are deselected too. */
export function toggleCity(cities: RegionNode[], { residecities, residedists }: Chosen, city: string): Chosen {
  const chosen = toggled(residecities, city)
  const left = districtsOf(cities, chosen)
  return { residecities: chosen, residedists: residedists.filter(name => left.includes(name)) }
}
