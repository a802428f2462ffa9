import type { RedPacketPostData } from '../redpacket.dto'

/** What the member has typed. */
export interface PacketForm {
  amount: string
  counts: string
  remark: string
  /** 1 splits it by luck, 0 evenly */
  type: number
  /** the only one who may open it, 0 for everybody */
  touid: number
}

/** "a": a number that isn't above 0 is none. */
export function readAmount(text: string): number | undefined {
  const amount = Number.parseFloat(text)
  return amount > 0 && Number.isFinite(amount) ? amount : undefined
}

/** A packet for one member is a single one, also where no count was asked for. */
export const readCounts = ({ counts, touid }: PacketForm) => Number.parseInt(counts, 10) || (touid ? 1 : 0)

/** What is wrong with a lucky bag for a group; empty when it can be sent. */
export function bagFault(form: PacketForm): string {
  const counts = readCounts(form)
  if (!form.amount.trim() || counts <= 0)
    return '请输入正确的福袋个数'
  const cents = Math.round((readAmount(form.amount) ?? 0) * 100)
  if (cents <= 0)
    return '请输入正确的福袋个数（最多两位小数）'
  return cents < counts ? '福袋总数不能少于红包个数×0.01' : ''
}

export const hasTooMany = (form: PacketForm, { maxcounts }: Pick<RedPacketPostData, 'maxcounts'>) => maxcounts > 0 && readCounts(form) > maxcounts
