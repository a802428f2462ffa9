import { emit, useEvent } from '@/platform/events'
import type { PagedRows } from '@/utils/usePagedList'
import type { Moment } from './record'

type Counts = Pick<Moment, 'id' | 'praise' | 'praised' | 'pralog' | 'comment' | 'comments' | 'status'>

declare module '@/platform/events' {
  interface AppEvents {
    /** What a moment's own page has learnt about it, for the lists below. */
    MomentChanged: Counts
    MomentRemoved: { id: number }
    /** The member has published one. */
    MomentPosted: void
  }
}

export function announceMoment({ id, praise, praised, pralog, comment, comments, status }: Moment) {
  emit('MomentChanged', { id, praise, praised, pralog, comment, comments, status })
}

/** Keeps a list in step with what the member does on other pages. */
export function useMomentChanges<Row extends Moment>(list: PagedRows<Row>) {
  useEvent('MomentChanged', (counts) => {
    const row = list.rows.value.find(({ id }) => id === counts.id)
    if (row)
      list.update({ ...row, ...counts })
  })
  useEvent('MomentRemoved', ({ id }) => list.remove(id))
  useEvent('MomentPosted', () => void list.refresh())
}
