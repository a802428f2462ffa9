import { isRecord } from '@/shared/values'

export const isLuckyBag = ({ pay_asset }: { pay_asset?: string }) => pay_asset === 'netpoints'

export const packetName = (packet: { pay_asset?: string }) => isLuckyBag(packet) ? '福袋' : '红包'

function messageOf(reply: unknown): string {
  const message = isRecord(reply) ? reply.message : undefined
  const text = isRecord(message) ? message.message : message
  return typeof text === 'string' ? text : ''
}

const claimedWords = ['已领', '已抢', '重复领取', '已经抢过', '已经领取']

/**
 * Whether a refusal means that the member has received their share already, or that nothing is left. Then the details
 * are shown instead.
 */
export function isAlreadyClaimedError(reply: unknown): boolean {
  if (isRecord(reply) && reply.type === 'success')
    return false
  const text = messageOf(reply)
  return claimedWords.some(word => text.includes(word)) || /\(\d+(?:\.\d+)?\)\s*$/.test(text)
}

/** The received amount, if the refusal contains it. */
export const extractClaimedAmount = (reply: unknown): string => /\((\d+(?:\.\d+)?)\)/.exec(messageOf(reply))?.[1] ?? ''
