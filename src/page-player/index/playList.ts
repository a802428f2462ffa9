import type { ShortVideo } from '../player.dto'

/** The videos that lie one under another, and which of them plays. */
export interface PlayList {
  list: ShortVideo[]
  /** index of the one that plays, -1 for none */
  item: number
  /** The server has no more. */
  last: boolean
  /** pages of the ranking that have arrived; 0 while the channel itself has some */
  rankPage: number
}

/** Below the last video, above the first, or in place of all. */
export type Placing = 'push' | 'append' | 'replace'

/** What the phone keeps until the next time. */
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

/** Known videos are renewed where they stand; only a list that is replaced brings them along. */
function placed(list: ShortVideo[], records: ShortVideo[], placing: Placing): ShortVideo[] {
  const known = new Map(list.map(video => [video.id, video]))
  const fresh = new Map(records.map(record => [record.id, { ...known.get(record.id), ...record }]))
  if (placing === 'replace')
    return [...fresh.values()]
  const renewed = list.map(video => fresh.get(video.id) ?? video)
  const added = [...fresh.values()].filter(({ id }) => !known.has(id))
  return placing === 'append' ? [...added, ...renewed] : [...renewed, ...added]
}

/** A batch of the channel. What isn't pushed below was asked for by the member, who sees the first one then. */
export function withBatch(state: PlayList, records: ShortVideo[], placing: Placing): PlayList {
  if (!records.length)
    return { ...state, last: true }
  return { ...state, list: placed(state.list, records, placing), item: placing === 'push' ? state.item : 0 }
}

/** A page of the ranking, which only ever continues a list or replaces it. */
export function withRankPage(state: PlayList, records: ShortVideo[], placing: Placing, fromStart: boolean): PlayList {
  const next = { ...state, rankPage: state.rankPage + 1 }
  const replaces = placing === 'replace'
  if (!records.length)
    return replaces ? { ...next, last: true, list: [], item: -1 } : { ...next, last: true }
  return { ...next, list: placed(state.list, records, replaces ? 'replace' : 'push'), item: replaces || fromStart ? 0 : state.item }
}

/** Shows the video that the member came for, where it stands already or at the end. */
export function withRequested(state: PlayList, video: ShortVideo): PlayList {
  const list = placed(state.list, [video], 'push')
  return { ...state, list, item: list.findIndex(({ id }) => id === video.id) }
}

export function changed(state: PlayList, id: number, changes: Partial<ShortVideo>): PlayList {
  return { ...state, list: state.list.map(video => video.id === id ? { ...video, ...changes } : video) }
}

/** The one that plays goes on playing; when it is the one that goes, the next takes its place. */
export function without(state: PlayList, id: number): PlayList {
  const at = state.list.findIndex(video => video.id === id)
  if (at < 0)
    return state
  const list = state.list.filter(video => video.id !== id)
  return { ...state, list, item: Math.min(at < state.item ? state.item - 1 : state.item, list.length - 1) }
}

/** A list to go on with, if there is one. */
export function restored(stored?: Partial<StoredPlayerState>): PlayList | undefined {
  const { microVideo, list = [], playItem = 0 } = stored ?? {}
  return microVideo && list.length ? { ...emptyList, list, item: Math.min(Math.max(0, playItem), list.length - 1) } : undefined
}

/** A video that others can't see isn't what the member comes back to. */
export function toKeep({ list, item }: PlayList): Pick<StoredPlayerState, 'list' | 'videoIds' | 'playItem'> {
  const isPublic = list[item]?.mStatus === 1
  const kept = isPublic ? list : list.filter((_, index) => index !== item)
  return { list: kept, videoIds: kept.map(({ id }) => id), playItem: isPublic ? item : 0 }
}
