/*
 * Turns a compact table into mall goods with picture and link addresses, then offers selections of
 * them by goodsId. The position in the table is the identity of an item.
 */
import type { DiyGoods } from '../../../src/components/mall/qam-diy/qamDiy.dto'
import { staticUrl } from '../../base/addresses'
import { mallSite } from './mallPages'

/**
 * Prices are strings, so that endings such as 22.00 keep both decimals.
 */
type Row = [picture: string, name: string, description: string, price: string, marketprice: string]

/**
 * Append new rows at the end. An item's id is its position counted from 1, and links on the mall
 * pages rely on it: golden-peaks is the 18th row and is linked as id=18. Inserting a row earlier
 * would shift those links and the slices below, where slice(4, 9) means ids 5 to 9.
 */
const goodsRows: Row[] = [
  ['latte', '手冲拿铁 双份浓缩', '当天烘焙的豆子，奶泡绵密', '22.00', '28.00'],
  ['macarons', '六色马卡龙礼盒', '少糖配方，冷藏可放五天', '68.00', '88.00'],
  ['tulips', '荷兰郁金香 十枝', '含苞发货，到家两天后盛开', '49.90', '69.00'],
  ['oranges', '赣南脐橙 5 斤装', '树上熟透才摘，皮薄多汁', '29.80', '45.00'],
  ['green-tea', '明前龙井 100 克', '西湖边的老茶园，清香回甘', '168.00', '218.00'],
  ['knit-red', '手织粗棒针毛衣 红色', '羊毛混纺，厚实不扎', '199.00', '269.00'],
  ['dumplings', '鲜肉小笼包 两笼', '冷冻配送，上锅蒸十分钟', '32.00', '39.00'],
  ['sunflowers', '向日葵花束', '六枝一束，配尤加利叶', '58.00', '78.00'],
  ['books', '二手书盲盒 五本', '写下喜欢的题材，店主来挑', '39.00', '60.00'],
  ['citrus', '当季柑橘拼盘', '柠檬、西柚和血橙，切开就能吃', '26.80', '35.00'],
  ['noodles', '日式豚骨拉面 四人份', '浓汤熬足十二小时', '56.00', '72.00'],
  ['knit-blue', '羊绒围巾 雾蓝', '轻而暖，可机洗', '129.00', '189.00'],
  ['tangyuan', '黑芝麻汤圆 500 克', '手工包制，皮薄馅满', '19.90', '26.00'],
  ['lavender', '薰衣草干花', '放在枕边，香气能留三个月', '25.00', '36.00'],
  ['cosmos', '格桑花种子 混色', '撒下就能活，六周开花', '9.90', '15.00'],
  ['aurora', '装饰画《极光》', '哑光画布，40 × 60 厘米', '89.00', '129.00'],
  ['milky-way', '装饰画《银河》', '哑光画布，40 × 60 厘米', '89.00', '129.00'],
  ['golden-peaks', '装饰画《日照金山》', '哑光画布，90 × 50 厘米，含实木外框和挂钩，收到就能上墙', '159.00', '219.00'],
  ['sea-sunset', '装饰画《海边落日》', '哑光画布，60 × 45 厘米', '99.00', '139.00'],
  ['balconies', '明信片《老街的阳台》', '一套十二张，附信封', '24.00', '30.00'],
  ['arches', '明信片《光与拱门》', '一套十二张，附信封', '24.00', '30.00'],
  ['cat-orange', '橘猫台历', '十三页大图，每一页都在睡觉', '35.00', '48.00'],
  ['jellyfish', '拼图《水母》 1000 片', '夜光油墨，关灯也好看', '76.00', '98.00'],
  ['maple', '枫叶书签 六枚', '真叶压制，每一枚都不同', '18.00', '25.00'],
  ['ginkgo', '银杏叶胸针', '黄铜镀金，配绒布小袋', '45.00', '66.00'],
  ['first-snow', '香薰蜡烛《初雪》', '雪松与白麝香，可燃四十小时', '88.00', '118.00'],
]

/**
 * The inner path is encoded because it has its own query: goods/detail?id=1 becomes
 * goods%2Fdetail%3Fid%3D1. It is joined with &, since mallSite already ends in a query.
 */
export const mallGoods = goodsRows.map(([picture, name, description, realPayPrice, marketprice], index) => ({
  name,
  description,
  avatar_http: staticUrl(`samples/pictures/${picture}.webp`),
  realPayPrice,
  marketprice,
  jumpUrl: `${mallSite}&jumpUrl=${encodeURIComponent(`goods/detail?id=${index + 1}`)}`,
}) satisfies DiyGoods)

/** The goods of the blocks on mall pages, by `goodsId`. */
export const goodsSelections = new Map([
  ['1', mallGoods],
  ['2', mallGoods.slice(4, 9)],
  ['3', mallGoods.slice(0, 4)],
])
