import type { MerchantCard } from '../../src/page-member/index/merchant/record'
import { staticUrl } from '../base/addresses'

type Merchant = Omit<MerchantCard, 'hours' | 'group' | 'moments'> & {
  /** the member behind the shop */
  uid: number
  /** the shop's chat group, 0 for none */
  gid: number
  hours: string
}

const sample = (path: string) => staticUrl(`samples/${path}`)

export const merchants: Merchant[] = [
  {
    id: 1,
    uid: 3,
    gid: 106,
    name: '转角咖啡',
    summary: '手冲、拿铁和刚出炉的可颂',
    logo: sample('shops/coffee.svg'),
    cover: sample('pictures/golden-peaks.webp'),
    tel: '13800000003',
    address: '杭州市西湖区春风里12号',
    latitude: 30.2592,
    longitude: 120.1302,
    distance: '1.2km',
    hours: '08:00-21:30',
    menus: {
      style: 1,
      title: '菜单',
      list: [
        { icon: 'i-ri-store-2-line', name: '周边商家', pageUrl: 'mall/stores' },
        { icon: 'i-ri-compass-3-line', name: '店主动态', pageUrl: 'album/index?uid=3' },
      ],
    },
    goods: {
      title: '店长推荐',
      shopUrl: 'mall/index',
      list: [
        { toUrl: 'mall/index?id=1', avatar_http: sample('shops/coffee.svg'), name: '燕麦拿铁', description: '双份浓缩，少糖也好喝', marketprice: '32.00', realPayPrice: '22.00' },
        { toUrl: 'mall/index?id=2', avatar_http: sample('shops/bakery.svg'), name: '早餐套餐：美式和黄油可颂', description: '每天 11 点前', marketprice: '45.00', realPayPrice: '29.90' },
      ],
    },
  },
  {
    id: 2,
    uid: 6,
    gid: 0,
    name: '果然新鲜',
    summary: '每天早上到货的本地水果',
    logo: sample('shops/fruit.svg'),
    cover: sample('pictures/lake-dawn.webp'),
    tel: '',
    address: '杭州市拱墅区文晖路',
    latitude: 0,
    longitude: 0,
    distance: '',
    hours: '07:00-20:00',
    menus: { style: 0, title: '', list: [] },
    goods: { title: '商品推荐', shopUrl: '', list: [] },
  },
]
