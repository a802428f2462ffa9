/*
 * Builds business cards for sample members: a few written in detail and a short one for each
 * neighbour. Options such as interests, industries and resource tags are derived from the uid, so
 * a member gets the same choices each time. Fields written for a card are spread after the derived
 * ones and win where both exist.
 */
import { seed } from '../../base/seed'
import { businessCards } from '../businessCards'
import { cooperationOptions, codesOf, identityChoices, interests, purposes, resourceOptions, valuesOf } from '../cardChoices'
import { industries, occupations } from '../groupCategories'
import { samplePictures } from './media'
import { neighbours } from './neighbours'

/**
 * Takes every third picture from `start`, wrapping at the end of the list: 2 leads to the
 * positions 2, 5, 8 and 11.
 */
const fourPictures = (start: number) => [0, 1, 2, 3].map(step => samplePictures[(start + step * 3) % samplePictures.length]!.file)

/**
 * Each uid here also needs an entry in `occupationNames`, which `sampleCards` looks up without a
 * check.
 */
const detailedCards = [
  {
    uid: 2,
    self_intro: '做了八年结构设计，图纸和工地都熟。话不多，答应的事会做完。',
    provide_other: '旧房改造的结构评估，可以先看照片给意见',
    need_other: '想认识靠谱的施工队和室内设计师',
    mode_other: '按项目合作，先小后大',
    history_achievement: '湖滨小学加固工程、北山民宿群改造，共十一栋',
    achievement_images: fourPictures(2),
    benefits: '新朋友免费看一次户型图',
  },
  {
    uid: 5,
    self_intro: '社区烘焙店店主，每天早上五点起床揉面，周末教小朋友做饼干。',
    provide_other: '茶歇和生日蛋糕定制，店里的角落可以借给读书会和小型分享',
    need_other: '本地有机面粉和鸡蛋的供应，懂短视频的朋友',
    mode_other: '资源互换，长期合作优先',
    history_achievement: '三年开了两家店，服务过四十多家公司的茶歇',
    achievement_images: fourPictures(0),
    benefits: '加我好友送一份当日面包，到店报昵称就行',
  },
  {
    uid: 6,
    self_intro: '修了二十年车，能不换的件绝不让你换。',
    provide_other: '二手车看车、长途出行前免费检查',
    need_other: '货运车队的长期保养',
    mode_other: '价格公开，按次结算',
    history_achievement: '带出十二个徒弟，其中五个自己开了店',
    benefits: '新朋友首次保养免工时费',
  },
  { uid: 7, self_intro: '自由插画师，接绘本和包装。', provide_other: '头像、海报、表情包', need_other: '出版社和文创品牌', benefits: '送一张手机壁纸' },
]

/**
 * Wraps any index from 0 up into the list. The list must not be empty, since a remainder by 0 is
 * NaN and finds nothing.
 */
const itemAt = <Item>(items: Item[], at: number) => items[at % items.length]!

/** Cycles through the options by uid, so that every option has members. */
function chosenOptions(uid: number, work: string) {
  const identity = itemAt(identityChoices, uid)
  // The offsets 0, 2 and 4 keep the needed resource different from the two provided ones in any
  // list of five or more. Uids divisible by 3 live in the second city.
  return {
    occupation: identity.title,
    tags: identity.tags.slice(0, 2),
    lookingfor: itemAt(purposes, uid),
    interest: [itemAt(interests, uid), itemAt(interests, uid * 3 + 1)].join(),
    occupation_categories: codesOf(occupations, work),
    industry_categories: [String(itemAt(industries, uid).id)],
    resideprovince: '浙江省',
    residecities: [uid % 3 ? '杭州市' : '宁波市'],
    resource_provided_tags: valuesOf(resourceOptions, itemAt(resourceOptions, uid).name, itemAt(resourceOptions, uid + 2).name).join(),
    resource_needed_tags: valuesOf(resourceOptions, itemAt(resourceOptions, uid + 4).name).join(),
    cooperation_way_tags: valuesOf(cooperationOptions, itemAt(cooperationOptions, uid).name).join(),
  }
}

/**
 * Passed to `codesOf` to find the occupation's codes, so the names have to be ones that
 * `occupations` knows.
 */
const occupationNames: Record<number, string> = { 2: '工程师', 5: '店主', 6: '维修师傅', 7: '作者' }

/**
 * Spreading a missing occupation adds nothing, so a neighbour without one gets a card with no
 * derived options and no introduction.
 */
const sampleCards = () => [
  ...detailedCards.map(card => ({ ...chosenOptions(card.uid, occupationNames[card.uid]!), ...card })),
  ...neighbours.map(({ uid, occupation }) => ({
    ...occupation && chosenOptions(uid, occupation),
    uid,
    self_intro: occupation && `${occupation}，住在湖边，喜欢认识新朋友。`,
    provide_other: occupation && `${occupation}相关的经验和人脉`,
  })),
]

export const seeds = [
  seed(businessCards, sampleCards),
]
