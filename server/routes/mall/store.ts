/*
 * Answers the mall's shop list. The shops that `merchantsFor` picks for the call are cut into
 * pages of 15, and each shop is flattened with its distance into the texts and links that the list
 * shows. Categories and tags come with each page, so a reply can be shown on its own.
 */
import type { MerchantListReply } from '../../../src/page-mall/stores/stores.dto'
import { staticUrl } from '../../base/addresses'
import { merchantCategories, merchantTags } from '../../data/merchantCategories'
import { merchants } from '../../data/merchants'
import { kmText, mallLink, merchantsFor, openingOf } from '../../mall/merchants'
import { paged, pagesOf } from '../../paging'
import type { Routes } from '../../routing'

const PAGE_SIZE = 15

/** Open to visitors as well. */
export const routes: Routes = {
  'mall/store'(call): MerchantListReply {
    // `member` is missing for visitors, who get `merchId` 0, just like members without a shop.
    const { data, member, params: { page } } = call
    // Only the page number is passed on, so no other request parameter affects the paging.
    const found = paged({ params: { page } }, pagesOf(merchantsFor(call)), PAGE_SIZE)
    return {
      title: '周边商家',
      headImg: staticUrl('samples/pictures/city-river.webp'),
      categorys: merchantCategories,
      tags: merchantTags,
      merchants: found.list.map(({ shop, km }) => ({
        url: `member/index?mid=${shop.id}`,
        logo: shop.logo,
        name: shop.name,
        opening: openingOf(shop),
        distance: kmText(km),
        summary: shop.summary,
        address: shop.address,
      })),
      page: found.page,
      joinUrl: mallLink('seller/post'),
      orderUrl: mallLink('order/list'),
      merchId: member ? data.find(merchants, { uid: member.uid })?.id ?? 0 : 0,
    }
  },
}
