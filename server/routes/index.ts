import { exportsIn } from '../base/exportsIn'
import type { Handler, Routes } from '../routing'
import { routeName } from '../routing'

/** Throws when two files declare the same route, since one of them would never be called. */
export function collect(families: Iterable<Routes>): Map<string, Handler> {
  const routes = new Map<string, Handler>()
  for (const [name, handler] of [...families].flatMap(family => Object.entries(family))) {
    if (routes.has(routeName(name)))
      throw new Error(`Two handlers are named "${name}"`)
    routes.set(routeName(name), handler)
  }
  return routes
}

/** All handlers of this folder, by route. */
export const routes = collect((await exportsIn<Routes>(new URL('.', import.meta.url), 'routes')).values())
