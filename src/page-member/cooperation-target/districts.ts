import type { RegionNode } from '@/components/citypicker/regions'
import { toggled } from './categories'
import type { CooperationTarget } from './record'

type Place = Pick<CooperationTarget, 'residecities' | 'residedists'>

/** The districts of the chosen cities, each name once. */
export function districtsOf(cities: RegionNode[], chosen: string[]): string[] {
  const found = chosen.flatMap(name => cities.filter(city => city.name === name)).flatMap(city => city.children ?? [])
  return [...new Set(found.map(({ name }) => name))]
}

/** With a city more or less. The districts of one that has gone go with it. */
export function withCity(cities: RegionNode[], { residecities, residedists }: Place, city: string): Place {
  const chosen = toggled(residecities, city)
  const left = districtsOf(cities, chosen)
  return { residecities: chosen, residedists: residedists.filter(name => left.includes(name)) }
}
