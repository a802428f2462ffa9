import type { PagedRows } from '@/composables/usePagedList'
import { emit, useEvent } from '@/platform/events'
import type { Moment } from './moment.dto'

type Counts = Pick<Moment, 'praise' | 'praised' | 'pralog' | 'comment' | 'comments' | 'status' | 'insquare'>

declare module '@/platform/events' {
  interface AppEvents {
    /** Changed fields of a moment, for every list that shows it. */
    MomentChanged: { id: number } & Partial<Counts>
    MomentRemoved: { id: number }
    /** The member has published a moment. */
    MomentPosted: void
  }
}

/** Publishes the fields that members can change, after the server has accepted the change. */
export function announceMoment({ id, praise, praised, pralog, comment, comments, status }: Moment) {
  emit('MomentChanged', { id, praise, praised, pralog, comment, comments, status })
}

/** Updates a list after the member's actions, on this page or another one. */
export function useMomentChanges<Row extends Moment>(list: PagedRows<Row>) {
  useEvent('MomentChanged', (changes) => {
    const row = list.rows.value.find(({ id }) => id === changes.id)
    if (row)
      list.update({ ...row, ...changes })
  })
  useEvent('MomentRemoved', ({ id }) => list.remove(id))
  useEvent('MomentPosted', () => void list.refresh())
}
