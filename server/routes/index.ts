import type { Handler, Routes } from '../routing'
import { exportsIn } from '../base/exportsIn'
import { routeName } from '../routing'

/** A name that is given twice would hide one of its handlers. */
export function collect(families: Iterable<Routes>): Map<string, Handler> {
  const routes = new Map<string, Handler>()
  for (const [name, handler] of [...families].flatMap(family => Object.entries(family))) {
    if (routes.has(routeName(name)))
      throw new Error(`Two handlers are named "${name}"`)
    routes.set(routeName(name), handler)
  }
  return routes
}

/** Every file here exports its `routes`. */
export const routes = collect((await exportsIn<Routes>(new URL('.', import.meta.url), 'routes')).values())
