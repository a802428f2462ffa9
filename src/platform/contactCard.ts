export interface ContactCard {
  /** the text of the card's code */
  payload: string
  /** the WeChat profile, where the code names it */
  profileId: string
}

interface Shell {
  /** Asks WeChat to show the card; the reason "wechat_not_found" says that the phone has no WeChat. */
  openWechatContactCard?: (card: ContactCard) => { ok: boolean, reason?: string }
}

/** Why WeChat was not asked to show the card; empty when it was. Only a native shell can ask. */
export function openContactCard(card: ContactCard): string {
  const { orvaneShell: shell } = window as { orvaneShell?: Shell }
  try {
    const result = shell?.openWechatContactCard?.(card)
    return result?.ok ? '' : result?.reason || 'unavailable'
  }
  catch {
    return 'launch_failed'
  }
}
