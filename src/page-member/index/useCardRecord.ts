import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { emit, useEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { asksForFriendship, completed, nameOf } from './profile'
import type { MemberProfile } from './member.dto'

/** Cards that were open since the app started, so that the next look is there at once. */
const known = new Map<string, MemberProfile>()

/** A member's card, kept up to date while its page is there. */
export function useCardRecord() {
  const page = usePage()
  const card = shallowRef(completed())
  const loaded = ref(false)
  const failed = ref(false)
  let latest = 0

  function show(record: MemberProfile) {
    card.value = record
    loaded.value = true
    page.setTitle(record.merchant?.name ?? nameOf(record))
  }

  /** `fg`: the group that the card was opened from; `mid`: a shop, whatever member is behind it */
  async function load(uid = card.value.member.uid, fg = card.value.group.id, mid = card.value.merchant?.id ?? 0) {
    const asked = ++latest
    const key = [core.userinfo.uid, mid ? `shop ${mid}` : uid, fg].join()
    const before = known.get(key)
    if (before && !loaded.value)
      show(before)
    failed.value = false
    try {
      const reply = mid
        ? await core.get<Partial<MemberProfile>>('mall/merchant', { id: mid, fg })
        : await core.get<Partial<MemberProfile>>('member', { uid, fg })
      if (asked !== latest)
        return
      if (core.isServerReply(reply)) {
        core.report(reply, true)
        return
      }
      const record = completed(reply)
      known.set(key, record)
      show(record)
      if (asksForFriendship(record))
        emit('PEviewfriend', { total: 1 })
    }
    catch (error) {
      failed.value = !loaded.value
      throw error
    }
  }

  function follow(uid?: number) {
    if (loaded.value && uid === card.value.member.uid)
      void load()
  }

  useEvent('SRdialog', ({ fromPage, fromUid }) => fromPage === 'makeFriend' && follow(fromUid))
  useEvent('SRmakefriend', event => follow(event.uid))
  useEvent('SRfriend.contacts.changed', event => follow(event.peer))
  useEvent('SRfollow', ({ uid }) => follow(uid))

  return { card, loaded, failed, load, show }
}
