import type { Data } from './database'

/** Holds one instance of each service class, for state that a restart may lose, such as verification codes. */
export class Services {
  private readonly instances = new Map<new () => unknown, unknown>()

  /** Creates the instance on first use. */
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
