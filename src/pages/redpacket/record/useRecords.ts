import { reactive } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import type { PacketRecord, PacketRecords } from '../redpacket.dto'

/** The red packets of a group, for the managers of the group. */
export function useRecords() {
  const { setTitle } = usePage()
  const selector = reactive({ gid: 0, uid: 0, view: 0, grab: 0 })
  const list = usePagedList({ fetch, key: (row: PacketRecord) => row.id })

  async function fetch(page: number) {
    const reply = await core.ask<PacketRecords>('redpacket/record', { ...selector, page })
    if (!reply)
      return
    setTitle(reply.title)
    return { rows: reply.records }
  }

  /** Sets a filter, or clears it if it is set already. */
  function toggle(filter: 'view' | 'grab', value: number) {
    selector[filter] = selector[filter] === value ? 0 : value
    void list.reset()
  }

  const busy = new Set<number>()

  /** Sends one request at a time for each row, and applies the change to the current version of the row. */
  async function act(route: string, { id }: PacketRecord, text: string, change: (row: PacketRecord) => Partial<PacketRecord>) {
    if (busy.has(id))
      return
    busy.add(id)
    try {
      const reply = await core.get(route, { id })
      if (!core.isSuccess(reply)) {
        core.report(reply)
        return
      }
      const row = list.rows.value.find(row => row.id === id)
      if (row)
        list.update({ ...row, ...change(row) })
      core.toast(text, undefined, 'success')
    }
    finally {
      busy.delete(id)
    }
  }

  function grab(row: PacketRecord) {
    if (row.grabed)
      return core.toast('您已领取过该红包')
    if (row.remain === 0)
      return core.toast('手慢了，该红包已领完~')
    void act('redpacket/grab', row, '领取成功！', ({ remain }) => ({ grabed: true, remain: remain - 1 }))
  }

  async function sendBack(row: PacketRecord) {
    if (row.remain === 0)
      return core.toast('该红包已被领完')
    if (await core.confirm('剩余金额将退回到用户的钱包，是否确定要退回？', '退回红包'))
      void act('redpacket/sendback', row, '操作成功！', () => ({ remain: 0, status: 3 }))
  }

  onLoad(({ gid }) => {
    selector.gid = Number(gid) || 0
  })

  return { selector, list, toggle, grab, sendBack }
}
