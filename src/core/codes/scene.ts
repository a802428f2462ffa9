import { decoded } from '@/platform/decoded'
import { positiveInteger } from '@/shared/positiveInteger'

/** What the scene of a mini-program code names: a group and who invites, a referrer, or a member. */
type SceneTarget =
  | { gid: number, fromuid: number, invite_uid: number }
  | { uid?: number, fromuid: number }

export function parseMiniProgramScene(scene?: string | null): SceneTarget | null {
  const text = decoded(scene ?? '')
  const [, gid, inviter] = /^g(\d+)f(\d+)$/.exec(text) ?? []
  if (gid) {
    const fromuid = positiveInteger(inviter)
    return { gid: positiveInteger(gid), fromuid, invite_uid: fromuid }
  }
  const [, kind, id] = /^([fu])(\d+)$/.exec(text) ?? []
  const uid = positiveInteger(id)
  if (!uid)
    return null
  return kind === 'u' ? { uid, fromuid: uid } : { fromuid: uid }
}
