/*
 * Loads the material library of a group and keeps a paged list of materials in step with a
 * category and a keyword. Opening fetches the library first, because the categories are requested
 * by its id; the admin flag and the categories then load side by side. A page request reads the
 * group, category and applied keyword at the moment it is sent, so a filter has to be set before
 * the list is reset.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { onLoad, usePage } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import type { LibraryReply, MaterialCategory, MaterialItem } from '@/utils/materialForward/materialForward.dto'
import { isRefused } from '@/utils/requests/replyPayload'
import { dataOr, fetchCategories } from '../library'
import { normalizeMaterialMediaList } from '../materialMediaRules'

const all: MaterialCategory = { id: 0, name: '全部' }

const normalized = (item: MaterialItem): MaterialItem => ({
  ...item,
  media: {
    ...item.media,
    image: normalizeMaterialMediaList(item.media.image),
    video: normalizeMaterialMediaList(item.media.video),
    file: normalizeMaterialMediaList(item.media.file),
  },
})

/** The material library of a group, with filters for category and keyword. */
export function useLibrary() {
  const { scrollTo } = usePage()
  const gid = ref(0)
  const isGroupAdmin = ref(false)
  const categories = shallowRef([all])
  const cid = ref(all.id)
  const searchText = ref('')
  /** the keyword of the current list; `searchText` may have changed since */
  let keyword = ''

  const { data: library, failed, load } = usePageData(async () =>
    dataOr(await core.post<LibraryReply<{ id: number }>>('groupmaterial', { gid: gid.value }), '素材库暂时无法打开'))
  // Stays 0 until the library has loaded.
  const mid = computed(() => library.value?.id ?? 0)

  const list = usePagedList<MaterialItem>({
    async fetch(page) {
      const reply = await core.get<LibraryReply<MaterialItem[]> | MaterialItem[] | ServerReply>('groupmaterial/attachmentlist', { gid: gid.value, page, cid: cid.value, keyword })
      // A refusal is reported and ends without rows, which keeps it apart from an empty page.
      if (isRefused(reply)) {
        core.report(reply)
        return
      }
      // The materials come as a bare array or in the `data` of a reply. If there are none, the
      // page is empty.
      const items = Array.isArray(reply) ? reply : (reply as LibraryReply<MaterialItem[]>).data
      return { rows: items?.map(normalized) ?? [] }
    },
    key: ({ id }) => id,
  })

  async function open() {
    if (await load())
      await Promise.all([checkGroupAdmin(), loadCategories()])
  }

  async function checkGroupAdmin() {
    const reply = await core.post<{ ismanager: boolean, group?: { ismanager: boolean } }>('dialog', { cid: gid.value, dialogtype: 'group' }, { quiet: true })
    isGroupAdmin.value = reply.ismanager || Boolean(reply.group?.ismanager)
  }

  async function loadCategories() {
    // After a refusal there is no list, and `all` remains as the sole choice.
    categories.value = [all, ...await fetchCategories(mid.value) ?? []]
  }

  function search() {
    keyword = searchText.value.trim()
    return list.reset()
  }

  /** Reloads the list and scrolls to the top, where the changed material is. */
  function refreshFromTop() {
    scrollTo(0, true)
    return list.refresh()
  }

  watch(cid, search)
  // Emptying the field drops an applied keyword at once. Typing doesn't search by itself; that
  // takes a call of `search`.
  watch(searchText, text => text || !keyword || search())
  useEvent('CategoryUpdate', async () => {
    await loadCategories()
    // If the selected category still exists, `cid` doesn't change and its watcher stays quiet, so
    // the search has to start here.
    if (categories.value.some(({ id }) => id === cid.value))
      return search()
    // The selected category was deleted. This change triggers the watcher of `cid`, which
    // searches.
    cid.value = all.id
  })

  onLoad((query) => {
    gid.value = toInteger(query.gid)
    return open()
  })

  return { mid, isGroupAdmin, categories, cid, searchText, failed, open, list, search, refreshFromTop }
}
