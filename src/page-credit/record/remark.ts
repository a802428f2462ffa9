import type { FundsLogEntry } from './creditRecord.dto'

/** Patterns that find the receiver in a remark about a red packet. */
const receivers = [
  /[向给]\s*(.+?)\s*发红包/,
  /发给\s*(.+)/,
  /Orvane红包[-：:]\s*(.+)/,
]

function receiverOf(text: string): string {
  const named = receivers.map(pattern => pattern.exec(text)?.[1]).find(name => name !== undefined)
  return named?.trim().split(/[，。,；;（(]/)[0]?.trim() ?? ''
}

/** Rewrites the server's remark for members: adds the names of invited members and simplifies frozen amounts. */
export function formatRemark({ remark, invite_nickname }: Pick<FundsLogEntry, 'remark' | 'invite_nickname'>): string {
  let text = remark.trim()
  const invited = invite_nickname.trim()
  if (invited && !text.includes('邀请【'))
    text = text.replaceAll('邀请新用户注册获得', () => `邀请【${invited}】注册获得`)
  text = text.replace(/^申请提现冻结余额(\d+(?:\.\d+)?)元$/, '余额提现$1元')

  if (text.includes('领取了') && text.includes('的红包'))
    return text.startsWith('Orvane红包') ? text : `Orvane红包-${text}`
  const receiver = text.includes('红包') && receiverOf(text)
  return receiver ? `Orvane红包-发给${receiver}` : text
}
