import { shell } from './shell'

export interface ContactCard {
  /** the text of the card's code */
  payload: string
  /** the WeChat profile, where the code names it */
  profileId: string
}

/** Why WeChat was not asked to show the card; empty when it was. Only a native shell can ask. */
export function openContactCard(card: ContactCard): string {
  try {
    const result = shell().openWechatContactCard?.(card)
    return result?.ok ? '' : result?.reason || 'unavailable'
  }
  catch {
    return 'launch_failed'
  }
}
