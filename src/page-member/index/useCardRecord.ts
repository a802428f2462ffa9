import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { leadsAway } from '@/core/replies'
import { emit, useEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import type { MemberProfile } from './member.dto'
import { asksForFriendship, nameOf, withCardDefaults } from './profile'

/** Cards loaded since the app started, to show them at once the next time. */
const cache = new Map<string, MemberProfile>()

/** Loads a member's card, and reloads it when the relation changes. */
export function useCardRecord() {
  const page = usePage()
  const card = shallowRef(withCardDefaults())
  const loaded = ref(false)
  const failed = ref(false)
  /** Not `useLatestRequest`: a reply also fills `known` and counts as seen when the page has closed. */
  let latest = 0

  function show(record: MemberProfile) {
    card.value = record
    loaded.value = true
    page.setTitle(record.merchant?.name ?? nameOf(record))
  }

  /** Returns the card, unless the server refuses. `fg`: the group from which the card was opened; `mid`: a shop, whose owner may be unknown */
  async function load(uid = card.value.member.uid, fg = card.value.group.id, mid = card.value.merchant?.id ?? 0): Promise<MemberProfile | undefined> {
    const request = ++latest
    const key = [core.userinfo.uid, mid ? `shop ${mid}` : uid, fg].join()
    const cached = cache.get(key)
    if (cached && !loaded.value)
      show(cached)
    failed.value = false
    try {
      const reply = mid
        ? await core.get<Partial<MemberProfile>>('mall/merchant', { id: mid, fg })
        : await core.get<Partial<MemberProfile>>('member', { uid, fg })
      if (request !== latest)
        return
      if (core.isServerReply(reply)) {
        failed.value = !loaded.value && !leadsAway(reply, true)
        core.report(reply, true)
        return
      }
      const record = withCardDefaults(reply)
      cache.set(key, record)
      show(record)
      if (asksForFriendship(record))
        emit('PEviewfriend', { total: 1 })
      return record
    }
    catch (error) {
      failed.value = !loaded.value
      throw error
    }
  }

  function reloadFor(uid?: number) {
    if (loaded.value && uid === card.value.member.uid)
      void load()
  }

  useEvent('SRdialog', ({ fromPage, fromUid }) => fromPage === 'makeFriend' && reloadFor(fromUid))
  useEvent('SRmakefriend', event => reloadFor(event.uid))
  useEvent('SRfriend.contacts.changed', event => reloadFor(event.peer))
  useEvent('SRfollow', ({ uid }) => reloadFor(uid))

  return { card, loaded, failed, load, show }
}
