const placeholders = ['', '微信用户', '{微信用户}', '{昵称}']

/** What a member is called beside a moment: whoever has chosen no name yet goes by the end of the id. */
export function displayMomentNick(nickname?: string | null, uid = 0): string {
  const name = String(nickname ?? '').trim()
  if (!placeholders.includes(name) && !/^\{.+\}$/.test(name))
    return name
  return uid > 0 ? `用户${String(uid).slice(-4)}` : '用户'
}
