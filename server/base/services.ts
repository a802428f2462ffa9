import type { Data } from './database'

/** What lasts as long as the server runs and no longer, such as codes that were sent: one of each kind. */
export class Services {
  private readonly instances = new Map<new () => unknown, unknown>()

  /** Made when somebody first asks for it. */
  readonly use = <Service>(kind: new () => Service): Service => {
    if (!this.instances.has(kind))
      this.instances.set(kind, new kind())
    return this.instances.get(kind) as Service
  }
}

export interface Server {
  data: Data
  use: Services['use']
}
