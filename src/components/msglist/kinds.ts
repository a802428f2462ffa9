/** The kinds of messages, `highmode` of a message. */
export const kinds = {
  plain: 0,
  text: 1,
  video: 2,
  transfer: 3,
  image: 4,
  voice: 5,
  redpacket: 6,
  location: 7,
  system: 8,
  linkCard: 9,
  exchangeRequest: 10,
  exchangeReply: 11,
  walletNotice: 21,
  forwardBundle: 22,
  taskNotice: 37,
  operatorBind: 38,
  proxyPay: 41,
  operatorInvite: 42,
} as const

/** How far a voice message has been heard; `special.value` of the message. */
export const voiceStates = { unread: 0, playing: 1, played: 2, paused: 3 } as const
