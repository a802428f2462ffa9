/*
 * Serves the member's own page with two deletable lists, thrown and picked bottles, and a form for
 * the preferences. The account is read whenever the page is shown, and the preferences in it are
 * handed to the form together with `saved`, the last state known from the server. Saving updates
 * `saved` only after a success.
 */
import { ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onShow } from '@/platform/pages'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { takeSaved } from '@/utils/takeSaved'
import type { BottleAccount, BottlePage, BottleWishes, LoggedBottle, ThrownBottle } from '../driftbottle.dto'

const asPart = { method: 'POST', stay: true } as const

/** A list of bottles from which the member can delete rows. */
function useBottleList<Row>(type: 'plp' | 'log', idOf: (row: Row) => number, fetch: (query: Record<string, unknown>) => Promise<BottlePage<Row> | undefined>) {
  const list = usePagedList<Row>({
    async fetch(page) {
      const reply = await fetch({ page, limit: 10, isMember: 1 })
      // A missing reply is passed on as it is, not as an empty page. Page 2 of 3 has more, page 3
      // of 3 hasn't.
      return reply && { rows: reply.list, more: reply.page < reply.lastPage }
    },
    key: idOf,
  })

  async function remove(row: Row) {
    if (!await core.confirm('确定删除该漂流瓶吗？', '操作确认'))
      return
    const reply = await changeOrReload(core.post<ServerReply>('driftbottle/index.del', { type, id: idOf(row) }), list.reload)
    if (core.isSuccess(reply)) {
      list.remove(idOf(row))
      // The rows loaded so far are used up, but the server may have further pages, so the list
      // starts over.
      if (!list.rows.value.length)
        void list.reset()
    }
    core.report(reply)
  }

  return { list, remove }
}

export function useBottles() {
  const { data: account, failed, load: read } = usePageData<BottleAccount>(() => core.get('driftbottle', { isTotal: 1 }))
  const tab = ref(0)
  const thrown = useBottleList<ThrownBottle>('plp', ({ id }) => id, query => core.ask<BottlePage<ThrownBottle>>('driftbottle/index.myPlp', query, asPart))
  // Rows of this list are identified by `logid`, and 'log' tells the server which kind of id a
  // deletion carries.
  const picked = useBottleList<LoggedBottle>('log', ({ logid }) => logid, query => core.ask<BottlePage<LoggedBottle>>('driftbottle/index.myLog', query, asPart))
  const wishes = ref<BottleWishes>({ gender: 0, islimit: 0 })
  /** the wishes as the server has them */
  const saved = { ...wishes.value }
  const { busy, runExclusive } = useBusy()

  async function load() {
    const arrived = await read()
    if (arrived)
      takeSaved(wishes.value, saved, { ...arrived.member.driftbottledata })
  }

  const save = () => runExclusive(async () => {
    // A copy, because the form may change during the request and `saved` must receive what was
    // really sent.
    const sent = { ...wishes.value }
    const reply = await core.post('driftbottle/index.postSet', sent)
    if (core.isSuccess(reply))
      Object.assign(saved, sent)
    core.report(reply)
  })

  onShow(load)

  return { account, failed, load, tab, thrown, picked, wishes, busy, save }
}
