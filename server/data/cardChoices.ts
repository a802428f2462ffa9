import { industries, occupations } from './groupCategories'

/** The options of the business card editor. */

export const identityChoices = [
  { title: '企业主', tags: ['初创公司', '实体工厂', '连锁门店', '寻找投资'] },
  { title: '渠道商', tags: ['线下渠道', '电商渠道', '社群渠道', '寻找货源'] },
  { title: '职场人士', tags: ['管理岗', '技术岗', '销售岗', '正在求职'] },
  { title: '自由职业', tags: ['接项目', '可远程', '长期合作', '按次结算'] },
  { title: '内容创作者', tags: ['短视频', '图文', '直播', '可商务合作'] },
  { title: '投资人', tags: ['天使投资', '餐饮项目', '科技项目', '长期合作'] },
]

export const purposes = ['拓展人脉', '寻找合作', '交流经验', '认识朋友']

export const interests = ['徒步', '阅读', '摄影', '美食', '音乐', '养宠', '手作', '球类']

const numbered = (names: string[]) => names.map((name, index) => ({ value: index + 1, name }))

export const resourceOptions = numbered(['客户资源', '渠道资源', '技术支持', '场地', '资金', '媒体宣传', '货源'])
export const cooperationOptions = numbered(['项目合作', '资源互换', '长期合作', '兼职', '入股'])

/** The values of the options with these names. */
export const valuesOf = (choices: typeof resourceOptions, ...names: string[]) => choices.filter(({ name }) => names.includes(name)).map(({ value }) => value)

export const namesOf = (choices: typeof resourceOptions, values: number[]) => choices.filter(({ value }) => values.includes(value)).map(({ name }) => name)

/** The code of an occupation or an industry, "parent_child", in a list; empty when there is no such name. */
export function codesOf(tree: typeof occupations | typeof industries, name: string): string[] {
  const parent = tree.find(({ children }) => children.some(child => child.name === name))
  const child = parent?.children.find(child => child.name === name)
  return parent && child ? [`${parent.id}_${child.id}`] : []
}
