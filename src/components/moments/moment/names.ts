const placeholders = ['', '微信用户', '{微信用户}', '{昵称}']

/** The name shown beside a moment. Members who haven't chosen a name are called by the last digits of their id. */
export function displayMomentNick(nickname?: string | null, uid = 0): string {
  const name = String(nickname ?? '').trim()
  if (!placeholders.includes(name) && !/^\{.+\}$/.test(name))
    return name
  return uid > 0 ? `用户${String(uid).slice(-4)}` : '用户'
}
