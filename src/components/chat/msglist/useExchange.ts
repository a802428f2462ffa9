/*
 * Derives what an exchange card shows from the message and the viewing member, and sends the
 * member's answer. The computed values read the card anew when the message changes. An accepted
 * WeChat exchange also triggers a request for the other member's number. Answering updates the
 * message in place, which feeds the same computed values again.
 */
import { computed, ref, watch } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { answeredCard, cardOf } from '@/core/messageCards'
import type { ContactExchangeValue } from '@/core/messageCards.dto'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import type { ChatMessage } from '@/shared/chat'
import { useMessageRow } from './row'

interface ExchangeReply extends ServerReply {
  data?: Partial<Pick<ContactExchangeValue, 'action' | 'exchange_type' | 'contact_info'>>
}

/** A request to exchange contacts, from the viewing member's side, with the action to answer it. */
export function useExchange(message: () => ChatMessage, own: () => boolean) {
  const { facts } = useMessageRow()
  // Requires a message that `cardOf` recognises as an exchange card; for others the assertion
  // fails on access.
  const value = computed(() => cardOf(message())!.value as ContactExchangeValue)
  const hasAsked = computed(() => value.value.requester_uid === facts.userId)
  const isAsker = computed(() => own() || hasAsked.value)
  // For the requester the peer is the receiver of the message. For the other side it is the
  // requester, or the sender if the card has no requester id.
  const peer = computed(() => hasAsked.value ? message().touid : value.value.requester_uid || message().uid)

  /** The other member's phone number. All other characters are removed, because the number is dialled. */
  const phone = computed(() => {
    // Each side sees the other's details, with `contact_info` as the fallback. A number written
    // "+1 (23) 45" becomes "+12345".
    const { exchange_type, contact_info, receiver_contact_info, requester_contact_info } = value.value
    const detail = (hasAsked.value ? receiver_contact_info : requester_contact_info) || contact_info
    return exchange_type === 'phone' ? detail.replace(/[^\d+*#]/g, '') : ''
  })

  const wechatNo = ref('')
  // Yields the peer's id only for an accepted WeChat exchange, otherwise false, so a change of
  // status or peer starts over with an empty number.
  watch(() => value.value.status === 'accepted' && value.value.exchange_type === 'wechat' && peer.value, async (uid) => {
    wechatNo.value = ''
    if (!uid)
      return
    const reply = await core.get<{ data?: { wechat_no: string } }>('contact/getWechatNo', { uid }, { quiet: true }).catch(() => undefined)
    // The peer may have changed during the request; a late reply for the earlier one is dropped.
    if (uid === peer.value)
      wechatNo.value = reply?.data?.wechat_no.trim() ?? ''
  }, { immediate: true })

  const { busy, runExclusive } = useBusy()

  const replyExchange = (action: 'accept' | 'reject') => runExclusive(async () => {
    // Holds on to the message that was answered, since `message()` may return another one after
    // the request.
    const original = message()
    const { requester_uid, exchange_type, status } = value.value
    if (status !== 'pending')
      return
    const reply = await core.post<ExchangeReply>('contact/replyExchange', { requester_uid, exchange_type, action, message_id: original.id })
    if (core.isSuccess(reply) && reply.data) {
      // The action in the reply outranks the one sent: if "accept" is answered with "reject", the
      // card becomes rejected.
      const answer = reply.data.action ?? action
      Object.assign(original, answeredCard(original, { ...reply.data, action: answer, status: answer === 'accept' ? 'accepted' : 'rejected' }))
      // The answer is a new message, for which only the requesting member gets a socket event.
      emit('SRredialog', { type: 'redialog' })
    }
    core.report(reply)
  })

  return { value, isAsker, peer, phone, wechatNo, busy, replyExchange }
}
