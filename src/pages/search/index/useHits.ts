/*
 * Sends searches and keeps their hits in one list for each kind. The reply to a search fills the
 * first page of the lists through `showHits`. Further pages are fetched by each list for its own
 * kind, with the query that was stored along with that reply.
 */
import { useMomentChanges } from '@/components/moments/moment/changes'
import { usePagedList, type ListPage } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { SearchHits, SearchKind, SearchReply } from './search.dto'

export interface SearchQuery {
  keyword: string
  /** empty for all kinds */
  searchtype: SearchKind | ''
  /** values of the filter form, while it is open */
  screens?: Record<string, unknown>
}

/**
 * `page` is sent only when a single kind is searched; for an empty `searchtype` the last spread
 * adds nothing.
 */
export const requestHits = (query: SearchQuery, page = 1) =>
  core.post<SearchReply | ServerReply>('search', { searchsubmit: 'true', ...query, ...query.searchtype && { page } })

/** The results of a search, in one list for each kind. */
export function useHits() {
  /** the search that the lists show */
  let current: SearchQuery = { keyword: '', searchtype: '' }

  function hitsOf<Kind extends SearchKind>(kind: Kind, key: (hit: SearchHits[Kind][number]) => number | undefined) {
    // A kind that the reply lacks becomes an empty page.
    const read = ({ result, totals }: SearchReply): ListPage<SearchHits[Kind][number]> =>
      ({ rows: (result[kind] ?? []) as SearchHits[Kind][number][], total: totals?.[kind] ?? 0 })
    const list = usePagedList({
      key,
      async fetch(page): Promise<ListPage<SearchHits[Kind][number]> | undefined> {
        // Overrides the kind, so that after a search of all kinds the next page is requested for
        // this list alone.
        const reply = await requestHits({ ...current, searchtype: kind }, page)
        if (!core.isServerReply(reply))
          return read(reply as SearchReply)
        core.report(reply)
      },
    })
    return { ...list, answer: (reply: SearchReply) => list.start(read(reply)) }
  }

  const lists = {
    member: hitsOf('member', ({ uid }) => uid),
    group: hitsOf('group', ({ id }) => id),
    album: hitsOf('album', ({ id }) => id),
    // Two messages may read the same.
    chatlog: hitsOf('chatlog', () => undefined),
  }
  useMomentChanges(lists.album)

  function showHits(query: SearchQuery, reply: SearchReply) {
    // Must be set before the lists start, so that they fetch further pages for the new query.
    current = query
    Object.values(lists).forEach(list => list.answer(reply))
  }

  return { lists, showHits }
}
