/*
 * Lists, saves, sends and removes the link pages of the signed-in member. One route covers all
 * four, and the method and the parameters decide which of them runs.
 */
import type { LinkPages } from '../../../src/page-member/page/linkPages.dto'
import { linkPages } from '../../data/linkPages'
import type { Member } from '../../data/members'
import { linkRecord, ownLink, saveLink, sendLink } from '../../members/linkPages'
import { isMerchant, linksOf } from '../../members/links'
import type { Call, Routes } from '../../routing'
import { signedIn, success, text } from '../../routing'

const list = ({ data }: Call, { uid }: Member): LinkPages =>
  ({ title: '页面管理', pages: linksOf(data, uid).map(linkRecord), isMerchant: isMerchant(data, uid) })

export const routes: Routes = {
  'member/page'(call): LinkPages | ReturnType<typeof success> {
    const { params, data, method } = call
    const me = signedIn(call)
    if (method === 'GET')
      return list(call, me)
    if (text(params.sendPage))
      return sendLink(call, me)
    // Saving is the default when neither parameter is set. `sendPage` wins if both are.
    if (!text(params.removePage))
      return saveLink(call, me)
    // The id comes from the page that `ownLink` returned, not straight from the request.
    data.remove(linkPages, { id: ownLink(call, me).id })
    return success('删除成功')
  },
}
