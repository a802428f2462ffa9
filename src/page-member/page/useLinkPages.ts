/*
 * Loads a member's links and lets them be added, edited, sent to a conversation and removed. The
 * writes go through `change`, which reports the reply and returns whether it was a success. After
 * a save or a removal the list is adjusted locally first and then loaded again, so the member
 * doesn't wait for the reload to see the result.
 */
import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { emptyForm, formOf } from './linkForm'
import type { LinkForm, LinkPage, LinkPages } from './linkPages.dto'

/** The link in the form; `pid` is 0 for a new one. */
interface Draft {
  pid: number
  picture: string
  form: LinkForm
}

export function useLinkPages() {
  const frompage = ref('')
  // Taken from the query in onLoad and added to the request by send2chat. It isn't reactive, as
  // nothing outside reads it.
  const dialog = { cid: 0, type: 'normal' }
  // `frompage` is read when the request starts, so onLoad has to set it before it calls load.
  const { data, loaded, failed, load } = usePageData(() => core.get<LinkPages>('member/page', { fp: frompage.value }))

  const editing = ref(false)
  const draft = shallowRef<Draft>({ pid: 0, picture: '', form: emptyForm() })
  const { busy, runExclusive } = useBusy()
  const post = idempotentPost(load)

  onLoad(({ fp = '', add, cid, type = 'normal' }) => {
    frompage.value = fp
    Object.assign(dialog, { cid: positiveInteger(cid), type })
    if (add)
      doAdd()
    void load()
  })

  function doAdd(link?: LinkPage) {
    draft.value = { pid: link?.id ?? 0, picture: link?.picture ?? '', form: link ? formOf(link) : emptyForm() }
    editing.value = true
  }

  /** Returns true on success. The member sees the reply in any case. */
  const change = (fields: Record<string, unknown>, isRepeatable = false) => runExclusive(async () => {
    const reply = await post<ServerReply>('member/page', fields, { isRepeatable })
    core.report(reply)
    return core.isSuccess(reply)
  })

  /** `isUntouched` tells whether the form still holds what is being saved. */
  async function doSave(form: LinkForm, isUntouched: () => boolean) {
    // Read before the request, because doAdd can replace the draft while the request runs.
    const { pid } = draft.value
    // Saving an existing link again gives the same link, so it is marked as repeatable. A new one,
    // with pid 0, isn't, since a repeated request could add it twice.
    if (!await change({ pid, data: form, savePage: 'true' }, pid > 0))
      return
    // A form that was changed during the request stays open, so the newer input isn't lost.
    if (isUntouched())
      editing.value = false
    // A new link has pid 0 and matches no row here, so it appears only with the reload.
    if (data.value)
      data.value = { ...data.value, pages: data.value.pages.map(page => page.id === pid ? { ...page, ...form } : page) }
    // If the link can't be loaded, the page has to say so, or the member writes it again.
    loaded.value = false
    await load()
  }

  async function send2chat({ id: pid, name }: LinkPage) {
    if (await core.confirm(`[${name}]`, '发送链接', { ask: true }))
      await change({ pid, sendPage: 'true', ...dialog })
  }

  async function doRemove({ id: pid, name }: LinkPage) {
    if (!await core.confirm('删除后不可恢复，是否确定要删除？', `删除链接：${name}`, { ask: true }) || !await changeOrReload(change({ pid, removePage: 'true' }, true), load))
      return
    if (data.value)
      data.value = { ...data.value, pages: data.value.pages.filter(({ id }) => id !== pid) }
    await load()
  }

  return { data, failed, load, frompage, editing, draft, busy, doAdd, doSave, send2chat, doRemove }
}
