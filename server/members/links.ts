import { desc, eq } from 'drizzle-orm'
import type { CustomMenu } from '../../src/page-dialog/index/conversation/conversation.dto'
import type { Data } from '../base/database'
import { linkPages } from '../data/linkPages'
import { merchantsOf } from '../data/merchants'

export const isPhone = (url: string) => /^\+?[\d-]{3,20}$/.test(url)

/** The address that a tap on a link opens. */
export const linkTarget = (url: string) => isPhone(url) ? `tel:${url}` : url

export const isMerchant = (data: Data, uid: number) => merchantsOf(data, uid).length > 0

/** The member's links in their own order. */
export const linksOf = ({ db }: Data, uid: number) =>
  db.select().from(linkPages).where(eq(linkPages.uid, uid)).orderBy(desc(linkPages.displayorder), linkPages.id).all()

/** The menu that others see in the chat with a shop's owner. */
export function shopMenu(data: Data, uid: number): CustomMenu[] {
  const links = isMerchant(data, uid) ? linksOf(data, uid).filter(({ ismenu, status }) => ismenu && status) : []
  return links.map(({ name, icon, url }) => ({ name, icon: icon || 'cuIcon-link', pageUrl: linkTarget(url) }))
}
