import type { ShortVideo } from '../player.dto'

/** The videos that the player swipes through, and its position among them. */
export interface PlayList {
  list: ShortVideo[]
  /** index of the current video, -1 for none */
  item: number
  /** The server has no more. */
  last: boolean
  /** ranking pages that were loaded; 0 while the channel itself still has videos */
  rankPage: number
}

/** Where new videos go: below the last one, above the first one, or in place of the whole list. */
export type Placing = 'push' | 'append' | 'replace'

/** The player's state as the phone stores it. */
export interface StoredPlayerState {
  list: ShortVideo[]
  videoIds: number[]
  playItem: number
  navItem: number
  playMode: PlayMode
  microVideo: boolean
  preLoad: boolean
  commentable: boolean
}

export type PlayMode = 'od' | 'hd' | 'sd'

export const emptyList: PlayList = { list: [], item: -1, last: false, rankPage: 0 }

export const isComplete = ({ mStatus, shareinfo }: ShortVideo) => mStatus !== undefined && Object.values(shareinfo ?? {}).some(Boolean)

/** Merges records into the list. Videos that are known already are updated where they are. */
function placed(list: ShortVideo[], records: ShortVideo[], placing: Placing): ShortVideo[] {
  const known = new Map(list.map(video => [video.id, video]))
  const fresh = new Map(records.map(record => [record.id, { ...known.get(record.id), ...record }]))
  if (placing === 'replace')
    return [...fresh.values()]
  const renewed = list.map(video => fresh.get(video.id) ?? video)
  const added = [...fresh.values()].filter(({ id }) => !known.has(id))
  return placing === 'append' ? [...added, ...renewed] : [...renewed, ...added]
}

/** Adds a batch of videos from the channel. Unless it goes below, the member asked for it and sees its first video. */
export function withBatch(state: PlayList, records: ShortVideo[], placing: Placing): PlayList {
  if (!records.length)
    return { ...state, last: true }
  return { ...state, list: placed(state.list, records, placing), item: placing === 'push' ? state.item : 0 }
}

/** Adds a page of the ranking, which goes below the list or replaces it. */
export function withRankPage(state: PlayList, records: ShortVideo[], placing: Placing, fromStart: boolean): PlayList {
  const next = { ...state, rankPage: state.rankPage + 1 }
  const replaces = placing === 'replace'
  if (!records.length)
    return replaces ? { ...next, last: true, list: [], item: -1 } : { ...next, last: true }
  return { ...next, list: placed(state.list, records, replaces ? 'replace' : 'push'), item: replaces || fromStart ? 0 : state.item }
}

/** Makes the requested video current, and adds it at the end if the list lacks it. */
export function withRequested(state: PlayList, video: ShortVideo): PlayList {
  const list = placed(state.list, [video], 'push')
  return { ...state, list, item: list.findIndex(({ id }) => id === video.id) }
}

export function changed(state: PlayList, id: number, changes: Partial<ShortVideo>): PlayList {
  return { ...state, list: state.list.map(video => video.id === id ? { ...video, ...changes } : video) }
}

/** Removes a video. If it is the current one, the next one becomes current. */
export function without(state: PlayList, id: number): PlayList {
  const at = state.list.findIndex(video => video.id === id)
  if (at < 0)
    return state
  const list = state.list.filter(video => video.id !== id)
  return { ...state, list, item: Math.min(at < state.item ? state.item - 1 : state.item, list.length - 1) }
}

/** The stored list, or undefined if there is none to continue. */
export function restored(stored?: Partial<StoredPlayerState>): PlayList | undefined {
  const { microVideo, list = [], playItem = 0 } = stored ?? {}
  return microVideo && list.length ? { ...emptyList, list, item: Math.min(Math.max(0, playItem), list.length - 1) } : undefined
}

/** The part of the state to store. The current video is left out unless it is public. */
export function toKeep({ list, item }: PlayList): Pick<StoredPlayerState, 'list' | 'videoIds' | 'playItem'> {
  const isPublic = list[item]?.mStatus === 1
  const kept = isPublic ? list : list.filter((_, index) => index !== item)
  return { list: kept, videoIds: kept.map(({ id }) => id), playItem: isPublic ? item : 0 }
}
