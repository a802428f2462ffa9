/*
 * Maps member ids to the names of their inviters with a single quiet request per use of the
 * composable. The map is replaced as a whole, because a shallow ref doesn't notice entries set
 * inside it.
 */
import { shallowRef } from 'vue'
import { core } from '@/core'
import type { Messages } from '../conversation/useMessages'

interface NicknamesReply {
  code?: number
  data?: { list?: { uid?: number, invite_uid?: number, nickname?: string, invite_nickname?: string }[] }
}

/** The names of the group's inviters. They are loaded once, when a line without the inviter's name is shown. */
export function useInviters({ chat }: Messages) {
  const names = shallowRef(new Map<number, string>())
  let isRequested = false

  async function load() {
    const { id: gid } = chat.data.group
    if (isRequested || !gid)
      return
    // Set before the request, so that several lines calling load at the same time cause one
    // request. It stays set after a failure, which leaves the map empty.
    isRequested = true
    const reply = await core.get<NicknamesReply | null>('group/invite', { gid, type: 'nickmap', page: 1 }, { quiet: true }).catch(() => null)
    const list = reply?.code === 0 ? reply.data?.list ?? [] : []
    // A uid of 0 or none falls back to invite_uid. Rows without an id or with a blank name are
    // dropped, and a later row replaces an earlier one with the same id.
    names.value = new Map(list.map(({ uid, invite_uid, nickname, invite_nickname }) =>
      [uid || invite_uid || 0, (invite_nickname || nickname || '').trim()] as const).filter(([uid, name]) => uid && name))
  }

  return { inviters: { names, load } }
}
