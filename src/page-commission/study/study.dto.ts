export interface StudyCategory {
  id: number | string
  /** id of the parent category, 0 for none */
  pid: number | string
  name: string
  /** higher numbers come first */
  sequence: number | string
}

export interface StudyContentItem {
  id: number
  cover: string
  title: string
  publishTime?: string
  createtime?: string
  views?: number
}

export interface StudyContentPage {
  list?: StudyContentItem[]
  total: number
  page: number
}

/** An article of the learning centre. Different server versions use different names for the same field. */
export interface StudyArticle {
  title?: string
  content?: string
  cover?: string
  description?: string
  summary?: string
  digest?: string
  share_nickname?: string
  nickname?: string
  author?: string
  publishTime?: string
  createtime?: string
  datetime?: string
  /** seconds */
  addtime?: number
  views?: number
}
