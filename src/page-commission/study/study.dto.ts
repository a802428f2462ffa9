export interface StudyCategory {
  id: number | string
  /** the category that it lies in, 0 for none */
  pid: number | string
  name: string
  /** higher ones stand first */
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

/** One text of the learning centre. Several names for a thing come from several versions of the server. */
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
