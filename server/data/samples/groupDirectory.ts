/*
 * Combines five cities with eight themes into 40 public groups and shares them out among the
 * neighbours as founders. The templates are built once on load, while the expiry time is
 * calculated at each call. Groups and members both derive ids and founders from the template
 * index, so the two must change together.
 */
import { staticUrl } from '../../base/addresses'
import { DAY, now } from '../../base/dates'
import { neighbours } from './neighbours'

/** Lists a group in the public directory for a year. */
export const directoryFields = () => ({ ishide: false, isExpose: true, exposed_until: now() + 365 * DAY })

/**
 * The last character of the city is cut off for the group name, so 杭州市 and 夜跑团 give 杭州夜跑团. A city
 * must therefore end in a suffix of one character.
 */
const cities = [
  { province: '浙江省', city: '杭州市', dist: '西湖区', position: '30.2592,120.1303' },
  { province: '浙江省', city: '宁波市', dist: '鄞州区', position: '29.8168,121.5468' },
  { province: '四川省', city: '成都市', dist: '武侯区', position: '30.6418,104.0434' },
  { province: '广东省', city: '深圳市', dist: '南山区', position: '22.5333,113.9304' },
  { province: '北京市', city: '北京市', dist: '海淀区', position: '39.9593,116.2985' },
]

const themes = [
  { name: '夜跑团', pic: 'hiking', category: 2, industry: 401, tags: '运动,夜跑' },
  { name: '探店小分队', pic: 'food', category: 3, industry: 301, tags: '美食,聚餐,周末' },
  { name: '云吸猫', pic: 'cats', category: 4, industry: 0, tags: '宠物' },
  { name: '旧书交换', pic: 'reading', category: 5, industry: 0, tags: '' },
  { name: '街头摄影', pic: 'photos', category: 6, industry: 402, tags: '摄影,散步' },
  { name: '咖啡桌', pic: 'coffee', category: 1, industry: 301, tags: '咖啡' },
  { name: '毛线与手作', pic: 'knitting', category: 8, industry: 402, tags: '手作,亲子' },
  { name: '阳台种花', pic: 'flowers', category: 11, industry: 0, tags: '邻里,园艺' },
]

/**
 * The ids run from 201 to 240, clear of the handwritten groups 101 to 107.
 */
const FIRST_GROUP_ID = 201
const founders = neighbours.map(({ uid }) => uid)

/** Enough groups for several pages, in different cities. */
const groupTemplates = cities.flatMap(place => themes.map(({ name, pic, ...theme }) => ({ name: `${place.city.slice(0, -1)}${name}`, pic: staticUrl(`samples/groups/${pic}.webp`), ...theme, ...place })))

export const directoryGroups = () => groupTemplates.map((group, index) => ({ ...group, ...directoryFields(), id: FIRST_GROUP_ID + index, uid: founders[index % founders.length]! }))

/**
 * The founder is always a member, and the neighbour at index % 4 joins too. Where both are the
 * same, as at index 2, the filter still yields that member only once.
 */
export const directoryMembers = () => groupTemplates.flatMap((_, index) => founders.filter((_, at) => at === index % founders.length || index % 4 === at).map(uid => ({ gid: FIRST_GROUP_ID + index, uid })))
