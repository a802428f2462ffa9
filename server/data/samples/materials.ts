/*
 * Seeds the material library of group 102 with three categories and six materials, written
 * alternately by members 4 and 1.
 */
import { staticUrl } from '../../base/addresses'
import { now } from '../../base/dates'
import { seed } from '../../base/seed'
import { materials, materialCategories } from '../materials'
import { sampleVideos } from './media'

/** The group whose founder has paid for the material library. */
const GROUP_ID = 102

/**
 * Places count from 0 and ids from 1, so the cid of a material is the position of its category
 * plus one.
 */
const sampleCategories = () => ['团购接龙', '社区活动', '节日海报'].map((name, place) => ({ id: place + 1, gid: GROUP_ID, name, place }))

const pictureMedia = (...names: string[]) => names.map((name, index) => ({ type: 'image' as const, path: staticUrl(`samples/pictures/${name}.webp`), name: `图片${index + 1}.webp` }))
/**
 * Slicing gives an empty list when there is no video at that index, where direct access would
 * throw.
 */
const videoMedia = (index: number) => sampleVideos.slice(index, index + 1).map(({ file, poster, title }) => ({ type: 'video' as const, path: file, name: `${title}.mp4`, poster }))

/**
 * The default status comes before the spread, so the last material keeps its own 0. Times go back
 * two hours for each item, from 2 to 12 hours ago.
 */
const sampleMaterials = () => [
  { cid: 1, content: '阿姨家的橙子熟了，自家种的，不打药。\n五斤一箱 45 元，周六下午送到小区东门。\n要的邻居在群里接龙，顺手转给隔壁楼的朋友～', media: pictureMedia('oranges', 'citrus'), top: true },
  { cid: 2, content: '周末露天电影，自带小板凳。晚上七点半，中心花园见。', media: videoMedia(0) },
  { cid: 2, content: '旧书漂流：一本换一本，放在一楼大厅的书架上。', media: pictureMedia('books') },
  { cid: 3, content: '邻里中秋：一起做月饼，一起看月亮。', media: pictureMedia('moon-lake', 'sea-moon') },
  { cid: 1, content: '今晚八点截单：现磨豆浆 6 元一份，明早七点前挂门把手上。', media: [] },
  { cid: 3, content: '重阳节给长辈拍张照吧，拍好的发群里，物业免费打印。', media: pictureMedia('ginkgo', 'maple', 'cosmos'), status: 0 },
].map((material, index) => ({ status: 1, ...material, gid: GROUP_ID, uid: index % 2 ? 1 : 4, addtime: now() - (index + 1) * 7200, refreshed: now() - (index + 1) * 7200 }))

export const seeds = [
  seed(materials, sampleMaterials),
  seed(materialCategories, sampleCategories),
]
