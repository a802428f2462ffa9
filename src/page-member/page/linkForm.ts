/*
 * Builds the form's values, blank or copied from a link, as a new object.
 */
import type { LinkPage, LinkForm } from './linkPages.dto'

export const emptyForm = (): LinkForm => ({ name: '', url: '', pic: '', icon: '', displayorder: 0, ismenu: 0 })

export function formOf({ name, url, pic, icon, displayorder, ismenu }: LinkPage): LinkForm {
  return { name, url, pic, icon, displayorder, ismenu }
}
