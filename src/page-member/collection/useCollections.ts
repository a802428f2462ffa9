/*
 * Lists the member's favourites, shows one in detail, and renames, deletes or sends it to a
 * conversation. The query given on load supplies the conversation to post to. The list and the
 * open detail are held separately, so renaming and deleting deal with both once the server has
 * agreed. These two and sending share one busy state, while viewing runs outside it and relies on
 * lastTapped.
 */
import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useTitledList } from '@/composables/useTitledList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { siteText } from '@/core/siteTexts'
import { onLoad } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { postIntoChat } from '@/utils/chat/postIntoChat'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { CollectionDetail, CollectionItem, CollectionList } from './collection.dto'

export function useCollections() {
  const { title, list } = useTitledList({
    title: '我的收藏',
    fetch: page => core.get<CollectionList>('member/collection', { page }),
    rows: ({ collections }) => collections,
    ends: page => page === 1,
  })

  /** name of the page that opened this one; a conversation opens it to send a favourite */
  const frompage = ref('')
  let dialog = { cid: '', type: 'normal' }
  onLoad((query) => {
    frompage.value = query.fp ?? ''
    // The query overrides the defaults, and its other parameters are kept and sent along by send.
    dialog = { ...dialog, ...query }
  })

  const detail = shallowRef<CollectionDetail>()
  const viewing = ref(false)
  const { busy, runExclusive } = useBusy()
  /** id of the favourite tapped last; replies for others are ignored */
  let lastTapped = 0

  async function view({ id }: CollectionItem) {
    if (!id) {
      core.toast('无效的收藏编号')
      return
    }
    lastTapped = id
    const reply = await core.get<CollectionDetail>('member/viewcollect', { cid: id })
    // If 7 is tapped and then 9, a late reply for 7 stops here instead of covering 9.
    if (lastTapped !== id)
      return
    if (core.isServerReply(reply)) {
      core.report(reply)
      return
    }
    detail.value = reply as CollectionDetail
    viewing.value = true
  }

  /** Returns true if the new name was saved. */
  async function rename(cid: number, name: string): Promise<boolean> {
    let isSaved = false
    await runExclusive(async () => {
      const reply = await core.post<ServerReply>('member/collection', { savename: 'true', cid, name })
      core.report(reply)
      isSaved = core.isSuccess(reply)
    })
    if (!isSaved)
      return false
    const row = list.rows.value.find(({ id }) => id === cid)
    if (row)
      list.update({ ...row, name })
    // detail is shallow, so a new name shows only if the whole object is replaced.
    if (detail.value?.id === cid)
      detail.value = { ...detail.value, name }
    return true
  }

  const remove = (cid: number) => runExclusive(async () => {
    if (!await core.confirm(siteText('text_delete_confirm'), siteText('text_confirm_title')))
      return
    const reply = await changeOrReload(core.get<ServerReply>('member/delcollect', { cid }), list.reload)
    const isGone: boolean = core.isSuccess(reply)
    if (isGone) {
      list.remove(cid)
      if (detail.value?.id === cid)
        viewing.value = false
    }
    // After a success the redirect is left out, so the page stays on the list, from which the row
    // has already gone.
    core.toast(String(reply.message ?? ''), isGone ? undefined : reply.redirect, reply.type)
  })

  const send = (id: number) => runExclusive(async () => {
    // id comes last, so an id in the query can't replace the chosen one.
    const reply = await postIntoChat(dialog, 'dialog/collection', { ...dialog, id })
    // A message that is an object can't be shown as text, so a fixed text and a step back replace
    // it. Other replies are reported as they came.
    core.report(isRecord(reply.message) ? { type: 'success', message: '已发送', redirect: 'back' } : reply)
  })

  return { title, list, frompage, detail, viewing, busy, view, rename, remove, send }
}
