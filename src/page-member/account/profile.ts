import { regionParts } from '@/utils/texts/regionParts'
import type { AccountUser, AccountProfile } from './account.dto'

export const genders = ['保密', '男', '女']

const emptyUser: AccountUser = {
  uid: 0,
  nickname: '',
  userid: '',
  avatar: '',
  mobile: '',
  gender: 0,
  email: '',
  bio: '',
  resideprovince: '',
  residecity: '',
  residedist: '',
}

/** Adds defaults for the fields that a server may omit. */
export const withAccountDefaults = (reply: Partial<AccountProfile> = {}): AccountProfile => ({
  title: '个人信息',
  userinfo: emptyUser,
  qrcode: '',
  userid: '',
  cutenumber: '',
  profiles: [],
  verifycode: true,
  creditswitch: false,
  crowd_category_id: 0,
  crowd_category_name: '',
  crowd_categories: [],
  ...reply,
})

/** Province, city and district, as far as they are known. */
export function regionOf({ resideprovince, residecity, residedist }: AccountUser): string[] {
  return regionParts(resideprovince || (residecity ? '' : '未知'), residecity, residedist)
}
