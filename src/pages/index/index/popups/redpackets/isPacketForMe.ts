import type { DialogEvent } from '@/qamsocket'

/** Whether a message contains a red packet that the member may open. */
export const isPacketForMe = ({ type, spct, dialogtype, touid }: Partial<DialogEvent>, uid: number): boolean =>
  uid > 0 && type === 'dialog' && typeof spct === 'string' && spct.startsWith('【Orvane红包】')
  && (dialogtype === 'group' || touid === uid)
