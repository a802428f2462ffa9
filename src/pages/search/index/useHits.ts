import { useMomentChanges } from '@/components/moments/moment/changes'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { usePagedList, type ListPage } from '@/composables/usePagedList'
import type { SearchHits, SearchKind, SearchReply } from './search.dto'

export interface Question {
  keyword: string
  /** empty for all kinds */
  searchtype: SearchKind | ''
  /** what the form for members says, while it is open */
  screens?: Record<string, unknown>
}

export const ask = (question: Question, page = 1) =>
  core.post<SearchReply | ServerReply>('search', { searchsubmit: 'true', ...question, ...question.searchtype && { page } })

/** What was found, a list for each kind. */
export function useHits() {
  /** what the lists answer */
  let question: Question = { keyword: '', searchtype: '' }

  function hitsOf<Kind extends SearchKind>(kind: Kind, key: (hit: SearchHits[Kind][number]) => string | number) {
    const read = ({ result, totals }: SearchReply): ListPage<SearchHits[Kind][number]> =>
      ({ rows: (result[kind] ?? []) as SearchHits[Kind][number][], total: totals?.[kind] ?? 0 })
    const list = usePagedList({
      key,
      async fetch(page): Promise<ListPage<SearchHits[Kind][number]> | undefined> {
        const reply = await ask({ ...question, searchtype: kind }, page)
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
    chatlog: hitsOf('chatlog', ({ url, datetime, messagesp }) => [url, datetime, messagesp].join()),
  }
  useMomentChanges(lists.album)

  function showHits(asked: Question, reply: SearchReply) {
    question = asked
    Object.values(lists).forEach(list => list.answer(reply))
  }

  return { lists, showHits }
}
