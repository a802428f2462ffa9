export interface WatchedAdvert {
  /** the advert unit */
  adpid: string
  userId: string
  extra: string
}

/** Stands in for the advert service, which tells this server about every video that was watched to the end. */
export class Adverts {
  private readonly listeners: ((watched: WatchedAdvert) => void)[] = []

  onWatched(listener: (watched: WatchedAdvert) => void) {
    this.listeners.push(listener)
  }

  watch(watched: WatchedAdvert) {
    this.listeners.forEach(listener => listener(watched))
  }
}
