import type { AdSlotItem } from '@/components/adverts/advs/advs.dto'

/** The preferences for a bottle: who may pick it, or whose bottles a member wants to pick. */
export interface BottleWishes {
  /** 0 anybody, 1 men, 2 women */
  gender: number
  /** 1 for the same city only */
  islimit: number
}

/** Reply of "driftbottle". */
export interface DriftBottleBoard {
  title: string
  /** address of the background picture */
  bg: string
  /** number of pictures that a bottle may contain */
  pics: number
  /** daily limits for throwing and picking bottles (0 for none), and how many the member has used today */
  sendnum: number
  getnum: number
  sendnummy: number
  getnummy: number
  driftbottleHome: AdSlotItem[]
  driftbottlePlp: AdSlotItem[]
  /** above 0 if the member can buy a membership */
  upgradevip: number
}

/** The same data with the additions for the member's own page. */
export interface BottleAccount extends DriftBottleBoard {
  totalmy: number
  totallog: number
  member: {
    avatar: string
    username: string
    bio: string
    gender: number
    /** the saved preferences, if any */
    driftbottledata: Partial<BottleWishes>
  }
}

interface Note {
  msg: string
  /** the filtered text, which is shown instead of `msg` if it isn't empty */
  msgAuto: { filtration: string }
  pics: string[]
}

/** A bottle that the member has just picked. */
export interface PickedBottle extends Note {
  /** uid of the author for a chat, and for the profile page */
  uid: number
  mcuid: number
  /** "男生", "女生" or empty */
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
  /** how often it was picked, and how often it may be picked (0 for no limit) */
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
