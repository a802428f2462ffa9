import type { GridMember } from './groupDetail.dto'

/** The first of the member's names that isn't blank. */
export function displayGroupMemberNick({ uid, nickname, group_nickname, mc_nickname, remark }: GridMember): string {
  const names = [nickname, group_nickname, mc_nickname, remark].map(name => typeof name === 'string' ? name.trim() : '')
  return names.find(Boolean) ?? (uid ? `用户${uid}` : '')
}
