/*
 * Generates the sample shops around the lake from a compact table. sampleShops flattens the
 * shelves, orders the shops so that categories alternate, and then derives address, owner, numbers
 * and tags from a shop's position in that order. Nothing is random, so the same lists give the
 * same shops; inserting one shifts the derived values of those behind it.
 */
import { staticUrl } from '../../base/addresses'
import { merchantTags } from '../merchantCategories'
import { neighbours } from './neighbours'
import { trainees } from './trainees'

interface Shelf {
  cate: number
  hours: string
  /** what the shops sell, if there are pictures of it; otherwise the name of a shop front */
  pictures: string[] | string
  /** `front` is the name of the shop's own picture, if it has one */
  shops: [name: string, summary: string, front?: string][]
}

/**
 * The order of the shelves is the order of categories in the result. Some summaries are left
 * empty, and the last shelf has a very long name and summary.
 */
const shelves: Shelf[] = [
  { cate: 11, hours: '08:30-21:00', pictures: ['latte', 'green-tea'], shops: [['慢一点咖啡', '豆子自己烘，周三上新'], ['龙井山房', '明前茶、茶点和一院子的桂花'], ['湖边十平米', '只有六个座位的手冲小店'], ['半糖', '鲜奶茶，糖度随你'], ['晚风酒咖', '白天咖啡，晚上精酿']] },
  { cate: 12, hours: '06:30-20:30', pictures: ['noodles', 'dumplings'], shops: [['老陈面馆', '片儿川现炒浇头，汤是早上四点熬的'], ['外婆馄饨', '皮薄馅大，一碗十二只'], ['巷口葱包桧', ''], ['阿二生煎', '底脆汁多，当心烫嘴'], ['老街面馆', '', 'noodles']] },
  { cate: 21, hours: '07:30-21:30', pictures: ['citrus', 'oranges'], shops: [['柑橘先生', '黄岩蜜橘当季直送'], ['每日鲜果切', '现切现卖，不过夜'], ['橙子仓库', '整箱更划算']] },
  { cate: 31, hours: '08:00-18:00', pictures: 'garage', shops: [['快手补胎', '电动车、自行车都修'], ['蓝泡泡洗车', '精洗四十分钟，等候区有咖啡'], ['老张汽修', '小毛病不换大总成'], ['城西轮胎行', '']] },
  { cate: 41, hours: '10:00-22:00', pictures: ['books'], shops: [['拾光书屋', '旧书、诗集和靠窗的位子', 'books'], ['小人书屋', '绘本可以坐下来慢慢看'], ['纸上江南', '地方志和老地图']] },
  { cate: 13, hours: '09:00-20:00', pictures: ['macarons', 'tangyuan'], shops: [['麦田烘焙', '天然酵种，出炉时间写在门口', 'bakery'], ['桂花糖水铺', '酒酿圆子和双皮奶'], ['奶油云朵', '生日蛋糕提前一天订'], ['定胜糕坊', '粉糯不粘牙，热着吃']] },
  { cate: 32, hours: '10:00-21:00', pictures: 'salon', shops: [['剪刀石头布', '剪发不推销办卡'], ['阿芳美发', '街坊剪了十五年'], ['一方理容', '男士修面和油头'], ['薰衣草美甲', ''], ['素颜皮肤管理', '一客一巾，先测肤再护理']] },
  { cate: 42, hours: '09:00-19:30', pictures: ['tulips', 'sunflowers'], shops: [['半夏花店', '每周一束，送到办公桌', 'flowers'], ['向阳处', '向日葵和多肉'], ['苔与石', '微景观手作，可以带孩子来']] },
  { cate: 14, hours: '10:30-21:30', pictures: 'restaurant', shops: [['弄堂小馆', '本地家常菜，龙井虾仁要趁热'], ['山城老火锅', '牛油锅底每天现炒'], ['渔家码头', '活鱼现称，清蒸最鲜'], ['素心斋', '四季时蔬，不放味精'], ['围炉烤肉', '']] },
  { cate: 33, hours: '08:00-20:00', pictures: 'laundry', shops: [['白衬衫洗衣', '上门取件，隔天送回'], ['好邻居家政', '钟点工两小时起约'], ['巧手改衣', '裤脚、拉链立等可取'], ['亮窗人', '']] },
  { cate: 22, hours: '05:30-18:30', pictures: 'market', shops: [['阿娟蔬菜', '自家地里的青菜，摘了就送'], ['豆腐西施', '老卤豆腐和现磨豆浆'], ['东头鲜肉', ''], ['湖鲜水产', '清早到货，代杀代洗']] },
  { cate: 34, hours: '09:30-20:30', pictures: ['cat-orange', 'cat-grey', 'cat-night'], shops: [['喵星驿站', '寄养单间，每天发视频'], ['毛球洗护', '胆小的猫也能慢慢洗'], ['小爪印宠物用品', ''], ['十一号宠物诊所', '夜里有急诊，先打电话']] },
  { cate: 43, hours: '07:00-22:30', pictures: 'gym', shops: [['环湖骑行社', '租车、修车，周末带队'], ['一呼一吸瑜伽', '小班六人，第一次免费'], ['铁馆', '力量训练，没有私教推销']] },
  { cate: 23, hours: '00:00-24:00', pictures: 'store', shops: [['不打烊便利店', '热饮、雨伞和充电宝'], ['楼下小卖部', ''], ['街角烟酒', ''], ['深夜食铺', '关东煮到天亮']] },
  { cate: 50, hours: '13:00-02:00', pictures: ['knit-red', 'knit-blue'], shops: [['毛线团手作工作室 · 编织、刺绣与羊毛毡体验课', '教你从起针开始织一条围巾，材料和工具店里都有，织不完可以带回家，下次再来接着织，也欢迎三五好友包场'], ['陶然居', '拉坯、上釉，烧好寄给你']] },
]

const streets = ['西湖区文三路', '拱墅区莫干山路', '上城区中山中路', '西湖区龙井路', '滨江区江南大道', '上城区庆春路']
/**
 * Owners are assigned in turn, so with more shops than owners a member has several.
 */
const shopOwners = [...neighbours, ...trainees]
/** Shops without a picture and without a place. */
const WITHOUT_PICTURE = '老陈面馆'
/**
 * Both names must match a shop in the shelves exactly; otherwise the exception silently no longer
 * applies.
 */
const WITHOUT_PLACE = '巧手改衣'

/** Shops around the lake. Their categories alternate, so that the first page shows every kind. */
export function sampleShops() {
  // `turn` is a shop's place within its shelf. It picks the picture and is the sort key below.
  const shops = shelves.flatMap(({ shops, ...shelf }) => shops.map(([name, summary, front], turn) => ({ ...shelf, name, summary, front, turn })))
  // The sort is stable, so shops with the same turn keep the order of the shelves: first the first
  // shop of every shelf, then the second ones. It works on the new array from flatMap and leaves
  // `shelves` as it is.
  return shops.sort((one, other) => one.turn - other.turn).map(({ cate, hours, pictures, name, summary, front, turn }, index) => {
    // A shop's own front wins, then a shop front shared by the shelf; otherwise the pictures take
    // turns. With two pictures the fifth shop (turn 4) gets the first one again.
    const picture = staticUrl(front || typeof pictures === 'string' ? `samples/shops/${front ?? pictures}.svg` : `samples/pictures/${pictures[turn % pictures.length]}.webp`)
    // Each shop is turned by 2.4 radians and moved a little further out than the one before; index
    // 0 lies exactly in the centre.
    const place = {
      address: `杭州市${streets[index % streets.length]}${index * 7 + 3}号`,
      latitude: 30.25 + Math.sin(index * 2.4) * index * 0.0015,
      longitude: 120.15 + Math.cos(index * 2.4) * index * 0.0018,
    }
    // A shop named like a member belongs to that member. Every ninth shop has 0 stars, the others
    // 38 to 50: index 1 gets 38 + 7 = 45. Every fourth has no phone number. Spreading `false` adds
    // nothing, so the two exceptions lack these fields entirely.
    return {
      uid: (shopOwners.find(({ nickname }) => nickname === name) ?? shopOwners[index % shopOwners.length]!).uid,
      status: 1,
      name,
      summary,
      hours,
      cate,
      tags: merchantTags.filter((_, tag) => (index + tag * 5) % 7 < 2),
      stars: index % 9 ? 38 + index * 7 % 13 : 0,
      views: 40 + index * 37 % 900,
      orders: index * 11 % 160,
      tel: index % 4 ? `0571-8${String(1_000_000 + index * 7919)}` : '',
      ...name !== WITHOUT_PICTURE && { logo: picture, cover: picture },
      ...name !== WITHOUT_PLACE && place,
    }
  })
}
