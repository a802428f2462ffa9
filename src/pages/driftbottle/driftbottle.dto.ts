import type { AdSlotItem } from '@/components/adverts/advs/advs.dto'

/** Whom a bottle is for, or whose bottles somebody wants to pick. */
export interface BottleWishes {
  /** 0 anybody, 1 men, 2 women */
  gender: number
  /** 1: only in the same city */
  islimit: number
}

/** Reply of "driftbottle". */
export interface DriftBottleBoard {
  title: string
  /** the picture of the sea */
  bg: string
  /** how many pictures a bottle may carry */
  pics: number
  /** throws and picks a day, 0 without limit, and those that the member has made today */
  sendnum: number
  getnum: number
  sendnummy: number
  getnummy: number
  driftbottleHome: AdSlotItem[]
  driftbottlePlp: AdSlotItem[]
  /** above 0 when a paid membership is on offer */
  upgradevip: number
}

/** The same with what the member's own page shows. */
export interface BottleAccount extends DriftBottleBoard {
  totalmy: number
  totallog: number
  member: {
    avatar: string
    username: string
    bio: string
    gender: number
    /** what was saved, if anything */
    driftbottledata: Partial<BottleWishes>
  }
}

interface Note {
  msg: string
  /** what the server has made of the note; shown instead when there is anything */
  msgAuto: { filtration: string }
  pics: string[]
}

/** A bottle that was just picked. */
export interface PickedBottle extends Note {
  /** the thrower, for a chat and for the card */
  uid: number
  mcuid: number
  /** "男生", "女生" or nothing */
  genderText: string
  avatar: string
  nickname: string
  realname: string
  bio: string
  km: string
}

export interface ThrownBottle extends Note, BottleWishes {
  id: number
  createtime: string
  /** times it was picked, and may be picked: 0 without limit */
  getnum: number
  hits: number
}

export interface LoggedBottle extends Note {
  logid: number
  logcreatetime: string
  uidP: number
  avatarP: string
  usernameP: string
  bioP: string
  genderP: number
}

export interface BottlePage<Row> {
  list: Row[]
  page: number
  lastPage: number
  total: number
  limit: number
}
