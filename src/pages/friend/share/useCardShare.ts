/*
 * Shares a friend's card, the member's own card or their operator into the chat that opened the
 * page. The chat's id and type are stored first, since both the card posts and the operator code
 * read them from the same reactive object. Label and keyword filters work on the loaded friends
 * without asking the server again.
 */
import { computed, proxyRefs, reactive, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import { showActionSheet } from '@/platform/ui'
import { isRecord } from '@/shared/values'
import { postIntoChat } from '@/utils/chat/postIntoChat'
import { regroupByLetter } from '@/utils/members/contactLetters'
import type { CardFriend, FriendCardReply } from './friendShare.dto'
import { useOperator } from './useOperator'

type CardMode = 'wechat' | 'profile'

export function useCardShare() {
  const postdata = reactive({ cid: '', type: 'normal' })
  const { data, failed, load: initData } = usePageData(() => core.get<FriendCardReply>('friend/card'))
  const keyword = ref('')
  /** 0 for all friends */
  const selectedLabelId = ref(0)
  const operator = useOperator(postdata)
  /** Stays busy while the sheet for choosing a card is open. */
  const { runExclusive } = useBusy()

  onLoad(({ cid, type }) => {
    if (!cid) {
      core.toast('无效的会话标识', 'back')
      return
    }
    Object.assign(postdata, { cid, type: type || 'normal' })
    // The operator is loaded for private chats, since recommending one addresses the other member
    // by uid.
    if (postdata.type === 'normal')
      void operator.loadMyOperator()
    void initData()
  })

  const friends = computed(() => regroupByLetter(data.value?.friends ?? []))
  const isFiltered = computed(() => Boolean(keyword.value.trim() || selectedLabelId.value))
  const displayFriends = computed(() => {
    const text = keyword.value.trim()
    const labelsOf = data.value?.friend_labels_map ?? {}
    // A uid has to match whole while names match in part: "12" finds uid 12 but not uid 123, and
    // also a remark such as "Room 12".
    const matches = ({ fuid, remark, nickname }: CardFriend) =>
      (!selectedLabelId.value || labelsOf[fuid]?.includes(selectedLabelId.value))
      && (!text || remark.includes(text) || nickname.includes(text) || String(fuid) === text)
    // Letters whose friends are all filtered out are dropped, so no empty headings remain.
    return isFiltered.value
      ? friends.value.map(({ letter, list }) => ({ letter, list: list.filter(matches) })).filter(({ list }) => list.length)
      : friends.value
  })

  async function post(uid: number, mode?: CardMode) {
    // Without a mode the spread adds nothing, and the request has no mode field.
    const reply = await postIntoChat(postdata, 'friend/card', { ...postdata, uid, sharecard: 'true', ...mode && { mode } })
    // A record as the message counts as a sent card and leads back; any other reply is reported as
    // it came.
    core.report(isRecord(reply.message) ? { type: 'success', message: '分享成功', redirect: 'back' } : reply)
  }

  const shareFriendCard = ({ fuid, has_wechat }: CardFriend) => runExclusive(async () => {
    // Resolves to the index of the choice. The first is 0, which is why the check below compares
    // with undefined instead of testing for truth.
    const chosen = await showActionSheet(['微信名片', 'Orvane名片'])
    if (chosen === 0 && !has_wechat)
      core.toast('对方未上传微信二维码')
    else if (chosen !== undefined)
      await post(fuid, chosen === 0 ? 'wechat' : 'profile')
  })

  const shareOwnCard = (mode?: CardMode) => runExclusive(async () => {
    if (core.userinfo.uid)
      await post(core.userinfo.uid, mode)
    else
      core.toast('未登录')
  })

  const search = { keyword, selectedLabelId, isFiltered, displayFriends }
  // Unwraps the refs, including those from useOperator, so users of the result read and set them
  // without ".value".
  return proxyRefs({ data, failed, initData, shareFriendCard, shareOwnCard, ...search, ...operator })
}
