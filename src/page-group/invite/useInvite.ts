/*
 * Serves two views with one paged list: `viewMode` decides which request is sent and how the reply
 * is used. It starts with the mode from the page's query, and a reply to the ranking can switch it
 * to the personal view.
 */
import { ref, shallowRef } from 'vue'
import { onLoad } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { useInviteList } from './useInviteList'

/** Managers see a ranking of inviters; other members see the members they have invited. */
export function useInvite() {
  const gid = ref(0)
  const viewMode = ref<'personal' | 'admin'>('personal')
  const searchText = ref('')
  const keyword = ref('')
  const userInfo = shallowRef({ avatar: '', nickname: '' })
  const total = ref(0)

  onLoad((query) => {
    gid.value = positiveInteger(query.gid)
    viewMode.value = query.mode === 'admin' ? 'admin' : 'personal'
  })

  const list = useInviteList({
    params: () => viewMode.value === 'admin'
      ? { gid: gid.value, type: 'ranking', ...keyword.value && { keyword: keyword.value } }
      : { gid: gid.value, type: 'list' },
    errorText: '加载失败',
    onData(data, page) {
      if (viewMode.value === 'admin') {
        // Only an explicit false switches the view; a reply without the field keeps the ranking.
        if (data.is_manager !== false)
          return
        // The member isn't a manager: load their own list instead.
        viewMode.value = 'personal'
        // The mode is changed first, because `params` reads it for the new request.
        void list.reset()
      }
      else if (page === 1) {
        // Missing user info keeps the previous value, while a missing count becomes 0.
        userInfo.value = data.userInfo ?? userInfo.value
        total.value = data.invite_count ?? 0
      }
    },
  })

  function search(text: string) {
    if (text === keyword.value)
      return
    keyword.value = text
    void list.reset()
  }

  return { gid, viewMode, searchText, keyword, userInfo, total, list, search }
}
