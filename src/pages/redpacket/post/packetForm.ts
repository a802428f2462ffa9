import type { RedPacketPostData } from '../redpacket.dto'

/** The values of the form as the member has entered them. */
export interface PacketForm {
  amount: string
  counts: string
  remark: string
  /** 1 splits the amount randomly, 0 evenly */
  type: number
  /** uid of the only member who may open the packet; 0 for everybody */
  touid: number
}

/** Returns undefined unless the text is a number above 0. */
export function readAmount(text: string): number | undefined {
  const amount = Number.parseFloat(text)
  return amount > 0 && Number.isFinite(amount) ? amount : undefined
}

/** A packet for a single member always has one share, even if no count was entered. */
export const readCounts = ({ counts, touid }: PacketForm) => Number.parseInt(counts, 10) || (touid ? 1 : 0)

/** The message why a lucky bag for a group can't be sent; empty if it can. */
export function luckyBagError(form: PacketForm): string {
  const counts = readCounts(form)
  if (!form.amount.trim() || counts <= 0)
    return '请输入正确的福袋个数'
  const cents = Math.round((readAmount(form.amount) ?? 0) * 100)
  if (cents <= 0)
    return '请输入正确的福袋个数（最多两位小数）'
  return cents < counts ? '福袋总数不能少于红包个数×0.01' : ''
}

export const hasTooMany = (form: PacketForm, { maxcounts }: Pick<RedPacketPostData, 'maxcounts'>) => maxcounts > 0 && readCounts(form) > maxcounts
