/*
 * Builds the rows that fill the merchants table with sample data. Three shops are written out by
 * hand in different degrees of detail, and the generated ones from sampleShops follow them in the
 * same array. Picture addresses go through sampleUrl, while the goods of the first shop are
 * derived from the mall samples.
 */
import { staticUrl } from '../../base/addresses'
import { seed } from '../../base/seed'
import { merchants } from '../merchants'
import { mallGoods } from './mallGoods'
import { sampleShops } from './shops'

const sampleUrl = (path: string) => staticUrl(`samples/${path}`)

/**
 * Fields that a row leaves out are left to the table: the shop of member 5 has no status, and that
 * of member 6 has neither a phone number nor coordinates. The goods list takes the first two mall
 * goods and renames jumpUrl to toUrl, keeping their other fields.
 */
const sampleMerchants = (): (typeof merchants.$inferInsert)[] => [
  {
    uid: 3,
    gid: 104,
    status: 1,
    name: '转角咖啡',
    summary: '手冲、拿铁和刚出炉的可颂',
    logo: sampleUrl('shops/coffee.svg'),
    cover: sampleUrl('pictures/latte.webp'),
    tel: '13800000003',
    address: '杭州市西湖区春风里12号',
    latitude: 30.2592,
    longitude: 120.1302,
    hours: '08:00-21:30',
    cate: 11,
    tags: ['支持外卖', '可带宠物'],
    stars: 49,
    views: 1286,
    orders: 342,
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
      list: mallGoods.slice(0, 2).map(({ jumpUrl, ...item }) => ({ ...item, toUrl: jumpUrl })),
    },
  },
  {
    uid: 6,
    status: 1,
    name: '果然新鲜',
    summary: '每天早上到货的本地水果',
    logo: sampleUrl('shops/fruit.svg'),
    cover: sampleUrl('pictures/oranges.webp'),
    address: '杭州市拱墅区文晖路',
    hours: '07:00-20:00',
    cate: 21,
    tags: ['支持外卖'],
    stars: 46,
    views: 418,
    orders: 97,
  },
  {
    uid: 5,
    name: '小满烘焙',
    summary: '低糖面包，每天只做两炉',
    logo: sampleUrl('pictures/macarons.webp'),
    cover: sampleUrl('pictures/macarons.webp'),
    tel: '13800000005',
    address: '杭州市上城区小营巷8号',
    latitude: 30.2511,
    longitude: 120.1764,
    hours: '09:00-19:00',
    cate: 13,
  },
  ...sampleShops(),
]

export const seeds = [
  seed(merchants, sampleMerchants),
]
