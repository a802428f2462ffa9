/*
 * Describes two mall pages as data: a long home page and a short gift page. Each page is a list of
 * blocks, which take their common styles from shared objects and their pictures from two address
 * helpers; mallPage then wraps the list with the shared configuration. The goods blocks hold only
 * a goodsId, whose items are in goodsSelections of mallGoods.ts. That file reads mallSite while it
 * loads, so importing it here would create a cycle in which mallSite could be read before it is
 * set.
 */
import type { DiyConfigs, DiyEntry, DiyItem, DiyPage } from '../../../src/components/mall/qam-diy/qamDiy.dto'
import { staticUrl } from '../../base/addresses'

/**
 * Takes the bare name of a picture, so latte becomes samples/pictures/latte.webp. It has to stand
 * above the block lists, which call it while the module loads.
 */
const picture = (name: string) => staticUrl(`samples/pictures/${name}.webp`)
/**
 * Icons are SVG files in a folder of their own, so a name such as books works only with picture,
 * and book only with icon.
 */
const icon = (name: string) => staticUrl(`samples/mall/${name}.svg`)

/** The web mall's entry. */
export const mallSite = `${staticUrl('mall.html')}?i=1`

/**
 * Both pages refer to this one object, so a change to a colour or plugin flag applies to both. Of
 * the three plugins, isPurchase alone is off, although the myplugin block on the home page has an
 * entry for purchases too; the sample thus covers an entry whose plugin is disabled.
 */
const configs: DiyConfigs = {
  globalStyle: { data: { mainColor: '#d9673a', auxiliaryColor: '#f2a03d', textColor: '#fff' } },
  siteUrl: mallSite,
  plugin: { isCommission: true, isPurchase: false, isStore: true },
}

/** The style of blocks that look like white cards. */
const card = { paddingOutTB: 10, paddingOutLR: 24, inBackgroundColor: '#fff', borderRadius: 20 }
/**
 * Shared by the title blocks, which spread it first and then add their own type, fonttype and
 * text; a field written after the spread would win over the one here. The outer padding repeats
 * that of card, 10 and 24, so change both together to keep headings in line with the cards below
 * them.
 */
const heading = { paddingOutTB: 10, paddingOutLR: 24, paddingInTB: 10, textColor: '#33281f', textColor2: '#8c8178' }

/**
 * The entries of the nav block on the home page. There are ten, more than the eight that row_num 4
 * times page_row 2 gives, so the slide setting has something to act on. Urls come in two forms:
 * plain ones such as cart/index, and ones that begin with im:, such as im:mall/stores. The id in
 * im:mall/index?id=2 is that of the gift page at the end of this module. Entries with lable set
 * also carry a lable_name.
 */
const shelves: DiyEntry[] = [
  { img: icon('coffee'), title: '咖啡', url: 'goods/list?cate=1', lable: true, lable_name: '新品' },
  { img: icon('bread'), title: '面包', url: 'goods/list?cate=2' },
  { img: icon('fruit'), title: '水果', url: 'goods/list?cate=3' },
  { img: icon('flower'), title: '鲜花', url: 'goods/list?cate=4' },
  { img: icon('book'), title: '图书', url: 'goods/list?cate=5' },
  { img: icon('noodles'), title: '面馆', url: 'goods/list?cate=6' },
  { img: icon('gift'), title: '礼物', url: 'im:mall/index?id=2', lable: true, lable_name: '热卖' },
  { img: icon('nearby'), title: '周边商家', url: 'im:mall/stores' },
  { img: icon('cart'), title: '购物车', url: 'cart/index' },
  { img: icon('service'), title: '客服', url: 'im:robot/index' },
]

/**
 * Used by both the shoporder and the goodsorder block, so an edit here changes the buyer's and the
 * seller's row alike. The toTab values are not positions in this list: the second entry has 1_2_3,
 * the third 4, and the last leads to after/order instead of order/list. Write them out when adding
 * a state.
 */
const orderStates: DiyEntry[] = [
  { img: icon('pay'), title: '待付款', url: 'order/list?toTab=0' },
  { img: icon('ship'), title: '待发货', url: 'order/list?toTab=1_2_3' },
  { img: icon('truck'), title: '待收货', url: 'order/list?toTab=4' },
  { img: icon('review'), title: '待评价', url: 'order/list?toTab=5' },
  { img: icon('return'), title: '退换/售后', url: 'after/order?toTab=1' },
]

/** Contains every kind of block. */
const home: DiyItem[] = [
  {
    type: 'search',
    params: { text: '搜索咖啡、面包、鲜花', alignMode: 1, textColor: '#8c8178', outBackgroundColor: '#d9673a', paddingOutTB: 14, paddingOutLR: 24, inBackgroundColor: '#fff', paddingInTB: 14, paddingInLR: 24, borderRadius: 40 },
  },
  {
    type: 'banner',
    params: { type: 1, height: 350, interval: 4000, paddingTB: 20, paddingLR: 24, borderRadius: 20 },
    data: [
      { img: picture('golden-peaks'), title: '日照金山，挂在客厅', url: 'goods/detail?id=18' },
      { img: picture('sea-noon'), title: '周末去海边', url: 'im:mall/index?id=2' },
    ],
  },
  {
    type: 'notice',
    params: { ...card, left_notice: 1, left_text: '公告', textColor: '#33281f', paddingInTB: 18, paddingInLR: 24 },
    data: [
      { title: '满 99 元包邮，当天下单当天发货', url: 'notice/detail?id=1' },
      { title: '新会员首单立减 10 元', url: 'my/coupon' },
    ],
  },
  { type: 'nav', params: { ...card, row_num: 4, page_row: 2, slide: true, paddingInTB: 16, paddingInLR: 10, btnBorderRadius: 28, textColor: '#33281f' }, data: shelves },
  { type: 'title', params: { ...heading, type: 2, fonttype: 2, text1: '本周精选', text2: '更多', url: 'goods/list' } },
  {
    type: 'imgwindow',
    params: { type: 4 },
    data: [
      { img: picture('latte'), url: 'goods/detail?id=1' },
      { img: picture('macarons'), url: 'goods/detail?id=2' },
      { img: picture('tulips'), url: 'goods/detail?id=3' },
      { img: picture('oranges'), url: 'goods/detail?id=4' },
    ],
  },
  { type: 'blank', params: { height: 20 } },
  { type: 'user', params: { img: picture('ridges-dusk'), avatarPaddingT: 70, avatarPaddingL: 40, nickNameColor: '#fff', nickNamePaddingT: 80, nickNamePaddingL: 165, phoneState: true, phoneColor: '#fff', phonePaddingT: 124, phonePaddingL: 165, updateState: true, updateColor: '#fff', updatePaddingT: 95, updatePaddingL: 670, moneyState: true, moneyColor: '#fff' } },
  { type: 'shoporder', params: { ...card, titleState: true, text1: '我的订单', text2: '全部订单', url: 'order/list', textColor: '#33281f', textColor2: '#8c8178', stateColor: '#33281f', outBackgroundColor: '#f6f2ec', paddingInTB: 16, paddingInLR: 20 }, data: orderStates },
  {
    type: 'listnav',
    params: { ...card, type: 2, titleState: true, text1: '我的服务', textColor: '#33281f', stateColor: '#33281f', outBackgroundColor: '#f6f2ec', paddingInTB: 16, paddingInLR: 20 },
    data: [
      { img: icon('coupon'), title: '优惠券', url: 'my/coupon' },
      { img: icon('history'), title: '浏览记录', url: 'goods/history' },
      { img: icon('like'), title: '我的收藏', url: 'goods/like' },
      { img: icon('shop'), title: '关注的店', url: 'market/like' },
    ],
  },
  { type: 'guide', params: { type: 2, height: 2, guideColor: '#d8cdbf', paddingTB: 20, paddingLR: 24 } },
  { type: 'goodsorder', params: { ...card, titleState: true, text1: '卖出的订单', text2: '全部', url: 'seller/orderList', textColor: '#33281f', textColor2: '#8c8178', stateColor: '#33281f', outBackgroundColor: '#f6f2ec', paddingInTB: 16, paddingInLR: 20 }, data: orderStates },
  {
    type: 'seller',
    params: { ...card, type: 1, titleState: true, text1: '我是卖家', textColor: '#33281f', stateColor: '#33281f', outBackgroundColor: '#f6f2ec', paddingInTB: 16, paddingInLR: 24 },
    data: [
      { img: icon('shop'), title: '申请开店', url: 'seller/post' },
      { img: icon('goods'), title: '我的商品', url: 'seller/goodsList' },
      { img: icon('orders'), title: '店铺订单', url: 'seller/orderList' },
    ],
  },
  {
    type: 'myplugin',
    params: { ...card, type: 1, stateColor: '#33281f', outBackgroundColor: '#f6f2ec', paddingInTB: 16, paddingInLR: 24 },
    data: [
      { img: icon('like'), title: '推广中心', url: '/plugin/commission/index' },
      { img: icon('goods'), title: '采购中心', url: '/plugin/purchase/index' },
      { img: icon('shop'), title: '门店自提', url: '/plugin/store/index' },
    ],
  },
  { type: 'hover', params: {}, data: [{ img: icon('cart'), title: '购物车', url: 'cart/index' }, { img: icon('service'), title: '客服', url: 'im:robot/index' }] },
  { type: 'title', params: { ...heading, type: 1, fonttype: 3, text1: '新鲜到店' } },
  { type: 'goods3', params: { ...card, goodsId: '3', titleColor: '#33281f', textColor: '#8c8178', paddingInTB: 10, paddingInLR: 10 } },
  { type: 'title', params: { ...heading, type: 4, fonttype: 3, text1: '大家都在买' } },
  { type: 'goods2', params: { ...card, goodsId: '2', titleColor: '#33281f', textColor: '#8c8178', lineColor: '#eee6dc', paddingInTB: 20, paddingInLR: 20 } },
  { type: 'title', params: { ...heading, type: 3, fonttype: 3, text1: '猜你喜欢' } },
  { type: 'goods1', params: { ...card, goodsId: '1', titleColor: '#33281f', textColor: '#8c8178', lineColor: '#eee6dc', paddingInTB: 20, paddingInLR: 20 } },
]

/** A short page whose search bar stays at the top. */
const gifts: DiyItem[] = [
  {
    type: 'search',
    params: { position: 'fixed', text: '搜索礼物', alignMode: 2, textColor: '#8c8178', outBackgroundColor: '#fff', paddingOutTB: 14, paddingOutLR: 24, inBackgroundColor: '#f4efe9', paddingInTB: 14, paddingInLR: 24, borderRadius: 40 },
  },
  { type: 'imgwindow', params: { type: 1 }, data: [{ img: picture('bokeh'), url: 'goods/list?cate=7' }] },
  { type: 'title', params: { ...heading, type: 1, fonttype: 2, text1: '送给重要的人' } },
  { type: 'imgwindow', params: { type: 8 }, data: Object.entries({ 'knit-red': 6, tulips: 3, books: 9, macarons: 2 }).map(([name, id]) => ({ img: picture(name), url: `goods/detail?id=${id}` })) },
]

/**
 * Wraps the blocks in the structure of a page. The id goes into pagediy, while the title stays at
 * the top level. Ids are given by hand and must stay as they are, because blocks on the home page
 * link to the gift page by id=2.
 */
function mallPage(id: number, title: string, backgroundColor: string, titleTextColor: number, items: DiyItem[]): DiyPage {
  // backgroundColor differs by page, but bodyBgColor is fixed here for both. The
  // outBackgroundColor of several home blocks repeats the same #f6f2ec, so these values belong
  // together when the colour changes.
  return { title, configs, pagediy: { id, items, page_data: { params: { titleTextColor, backgroundColor, bodyBgColor: '#f6f2ec' } } } }
}

/** The first page is the mall's home. */
export const mallPages = [
  mallPage(1, '生活商城', '#d9673a', 0, home),
  mallPage(2, '挑份礼物', '#ffffff', 1, gifts),
]
