import type { Data } from './database'

/** What lasts as long as the server runs and no longer, such as codes that were sent: one of each kind. */
export class Services {
  private readonly made = new Map<new () => unknown, unknown>()

  /** Made when somebody first asks for it. */
  readonly use = <Service>(kind: new () => Service): Service => {
    if (!this.made.has(kind))
      this.made.set(kind, new kind())
    return this.made.get(kind) as Service
  }
}

export interface Server {
  data: Data
  use: Services['use']
}
