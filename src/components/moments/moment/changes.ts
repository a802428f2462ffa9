import { emit, useEvent } from '@/platform/events'
import type { PagedRows } from '@/composables/usePagedList'
import type { Moment } from './moment.dto'

type Counts = Pick<Moment, 'praise' | 'praised' | 'pralog' | 'comment' | 'comments' | 'status' | 'insquare'>

declare module '@/platform/events' {
  interface AppEvents {
    /** What is new about a moment, for all that show it. */
    MomentChanged: { id: number } & Partial<Counts>
    MomentRemoved: { id: number }
    /** The member has published one. */
    MomentPosted: void
  }
}

/** After the server has told of it. */
export function announceMoment({ id, praise, praised, pralog, comment, comments, status }: Moment) {
  emit('MomentChanged', { id, praise, praised, pralog, comment, comments, status })
}

/** Keeps a list in step with what the member does, here or on other pages. */
export function useMomentChanges<Row extends Moment>(list: PagedRows<Row>) {
  useEvent('MomentChanged', (changes) => {
    const row = list.rows.value.find(({ id }) => id === changes.id)
    if (row)
      list.update({ ...row, ...changes })
  })
  useEvent('MomentRemoved', ({ id }) => list.remove(id))
  useEvent('MomentPosted', () => void list.refresh())
}
