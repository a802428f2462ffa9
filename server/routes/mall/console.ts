/*
 * Builds the console page of a merchant from the shop that belongs to the signed-in member. A
 * member without a shop gets the same shape with empty values and no tools, so the client can
 * offer the link for joining instead of handling an error. Whether a shop exists is decided by
 * own, while shop is always filled and can be read without checks.
 */
import type { MerchantConsoleReply, MerchantRecord, MerchantTool } from '../../../src/page-mall/console/console.dto'
import { STORED_ORIGIN } from '../../base/addresses'
import { merchants } from '../../data/merchants'
import { mallLink, openingOf } from '../../mall/merchants'
import type { Routes } from '../../routing'
import { signedIn } from '../../routing'

/**
 * These defaults hold the fields the client sees as the merchant record. The handler adds the ones
 * used only for the overview and the tools.
 */
const noMerchant: MerchantRecord = { id: 0, name: '', summary: '', logo: '', cover: '', address: '', tel: '', latitude: 0, longitude: 0, status: 0 }

/**
 * The customer group entry appears only when the shop has a group, since gid 0 means none. The
 * spread applies to the result of the whole condition, so an empty array adds nothing.
 */
const tools = (id: number, gid: number): MerchantTool[] => [
  { icon: 'i-ri-store-2-line', title: '店铺主页', pageUrl: `member/index?mid=${id}` },
  { icon: 'i-ri-shopping-bag-3-line', title: '商品管理', pageUrl: mallLink('seller/goodsList') },
  { icon: 'i-ri-file-text-line', title: '店铺订单', pageUrl: mallLink('seller/orderList') },
  { icon: 'i-ri-qr-code-line', title: '收款码', pageUrl: 'credit/payment?showcode=receive' },
  { icon: 'i-ri-link', title: '店铺菜单', pageUrl: 'member/page' },
  { icon: 'i-ri-compass-3-line', title: '发布动态', pageUrl: 'album/post' },
  ...gid ? [{ icon: 'i-ri-group-line', title: '顾客群', pageUrl: `group/detail?gid=${gid}` }] : [],
  { icon: 'i-ri-megaphone-line', title: '推广获客', pageUrl: 'advertiser/index' },
  { icon: 'i-ri-wallet-3-line', title: '我的钱包', pageUrl: 'credit/index' },
]

export const routes: Routes = {
  'mall/console'({ data, member }): MerchantConsoleReply {
    const { uid } = signedIn({ member })
    const own = data.find(merchants, { uid })
    const shop = own ?? { ...noMerchant, gid: 0, hours: '', views: 0, orders: 0, goods: { list: [] } }
    // Picks the public fields one by one, so that uid, views and other columns of the stored row
    // stay out of the merchant object.
    const { id, name, summary, logo, cover, address, tel, latitude, longitude, status } = shop
    return {
      title: '店铺管理',
      merchant: { id, name, summary, logo, cover, address, tel, latitude, longitude, status },
      opening: own ? openingOf(own) : { opening: false, hours: '' },
      overview: { views: shop.views, orders: shop.orders, goods: shop.goods.list.length },
      managerUrl: mallLink('seller/orderList'),
      urls: own ? tools(id, shop.gid) : [],
      joinUrl: mallLink('seller/post'),
      shareinfo: { title: name, url: `${STORED_ORIGIN}/#/page-member/index?mid=${id}`, desc: summary, cover: logo },
    }
  },
}
