/*
 * Holds fixed lists of choices in code instead of in tables, with a lookup from an industry's id
 * to its name. Ids are unique only within their own list: 11 is 邻里 among the categories but 程序员
 * among the occupations.
 */
import { staticUrl } from '../base/addresses'

/** The categories of groups. */
export const groupCategories = [
  { id: 1, name: '同城', icon: 'layui-icon-location', children: [{ id: 11, name: '邻里', icon: 'layui-icon-home' }, { id: 12, name: '拼车', icon: '' }] },
  { id: 2, name: '运动', icon: 'cuIcon-footprint' },
  { id: 3, name: '美食', icon: staticUrl('samples/groups/food.webp') },
  { id: 4, name: '宠物', icon: staticUrl('samples/groups/cats.webp') },
  { id: 5, name: '读书', icon: 'cuIcon-read' },
  { id: 6, name: '摄影', icon: '' },
  { id: 7, name: '职场', icon: 'layui-icon-group' },
  { id: 8, name: '亲子', icon: 'layui-icon-heart' },
]

export const groupTags = ['户外', '美食', '摄影', '阅读', '邻里', '宠物', '亲子', '二手']

export const industries = [
  { id: 100, name: '互联网', children: [{ id: 101, name: '软件开发' }, { id: 102, name: '产品设计' }, { id: 103, name: '电子商务' }] },
  { id: 200, name: '教育', children: [{ id: 201, name: '学前教育' }, { id: 202, name: '职业培训' }] },
  { id: 300, name: '生活服务', children: [{ id: 301, name: '餐饮' }, { id: 302, name: '家政' }, { id: 303, name: '汽车维修' }] },
  { id: 400, name: '文化体育', children: [{ id: 401, name: '健身' }, { id: 402, name: '艺术' }, { id: 403, name: '旅行' }] },
]

/**
 * `children` can be empty here, and most categories lack it altogether, so readers must cope with
 * both.
 */
export const occupations = [
  { id: 1, name: '技术', children: [{ id: 11, name: '程序员' }, { id: 12, name: '工程师' }, { id: 13, name: '维修师傅' }] },
  { id: 2, name: '商务', children: [{ id: 21, name: '销售' }, { id: 22, name: '采购' }, { id: 23, name: '店主' }] },
  { id: 3, name: '创意', children: [{ id: 31, name: '设计师' }, { id: 32, name: '摄影师' }, { id: 33, name: '作者' }] },
  { id: 4, name: '自由职业', children: [] },
]

/**
 * Searches the second level alone: 101 gives 软件开发, but a top-level id such as 100, or a group's
 * default 0, gives an empty text.
 */
export const industryName = (id: number) => industries.flatMap(({ children }) => children).find(industry => industry.id === id)?.name ?? ''
