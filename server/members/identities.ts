/*
 * Keeps one real-name record per member, from application through decision to display.
 * submitIdentity replaces the record, decideIdentity marks it as passed or rejected, and
 * realNameInfo turns it into what the form shows. A required face check reopens the form for
 * members who have already passed; whether the check itself was passed is for the caller of
 * submitIdentity to establish.
 */
import type { RealNameInfo, RealNameRecord } from '../../src/pages/authente/index/authente.dto'
import { attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { fullTime, now } from '../base/dates'
import type { Identity } from '../data/identities'
import { requiredFaceChecks, identities } from '../data/identities'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import { ownPicture } from '../site/uploads'

const MAX_ACCOUNTS = 3
/**
 * Rejected records have the higher status 2, which is why realNameInfo tests for a status above
 * this one.
 */
const PASSED = 1

/** price of a face check in cents */
export const FACE_FEE = 100

/** The face check that the member has to pass, if any. */
export const requiredFaceCheckOf = (data: Data, uid: number) => data.find(requiredFaceChecks, { uid })

export const needsFaceCheck = (data: Data, uid: number) => Boolean(requiredFaceCheckOf(data, uid))

/**
 * A member without a record counts as not verified.
 */
export const isRealNameVerified = (data: Data, uid: number) => data.find(identities, { uid })?.status === PASSED

/**
 * Zero means that it hasn't happened yet, and shows as blank instead of a date in 1970.
 */
const timeText = (seconds: number) => seconds ? fullTime(seconds) : ''
const photoUrl = (path: string) => path && attachmentUrl(path)

/**
 * Takes uid and the raw times out of the spread. All other columns reach the phone, including any
 * that are added to the table later.
 */
function recordOf({ uid, checktime, addtime, ...identity }: Identity): RealNameRecord {
  const { idcardz, idcardf, idcards } = identity
  return {
    id: uid,
    ...identity,
    idcardz_url: photoUrl(idcardz),
    idcardf_url: photoUrl(idcardf),
    idcards_url: photoUrl(idcards),
    checktime: timeText(checktime),
    addtime: timeText(addtime),
  }
}

export function realNameInfo(data: Data, uid: number): RealNameInfo {
  const identity = data.find(identities, { uid })
  return {
    title: '实名认证',
    requires: ['realname', 'idcard', 'idcardz', 'idcardf'],
    idcard_max_verified_accounts: MAX_ACCOUNTS,
    need_video_auth: needsFaceCheck(data, uid),
    edit_realname: identity?.name ?? '',
    edit_idcard: identity?.idcard ?? '',
    video_auth_fee_paid: Number(requiredFaceCheckOf(data, uid)?.paid ?? false),
    reverify: identity ? identity.status > PASSED : false,
    verify: identity ? recordOf(identity) : { id: 0 },
  }
}

/**
 * Check the form alone, not check digits. Brackets are optional: "A123456(7)" and "A1234567" both
 * fit hongkong.
 */
const idNumberPatterns: Record<string, RegExp> = {
  mainland: /^\d{17}[\dX]$/i,
  hongkong: /^[A-Z]{1,2}\d{6}\(?[\dA]\)?$/i,
  macau: /^[157]\d{6}\(?\d\)?$/,
  passport: /^[A-Z\d]{5,15}$/i,
}

/** Submits a member's documents for review. The photos must be the member's own uploads. */
export function submitIdentity(call: Call, uid: number, region: string, photos: ('idcardz' | 'idcardf' | 'idcards')[]) {
  const { data, params } = call
  const name = text(params.name)
  // Upper case makes a final "x" and "X" the same number when accounts are counted below.
  const idcard = text(params.idcard).toUpperCase()
  const [idcardz, idcardf, idcards] = [params.idcardz, params.idcardf, params.idcards].map(photo => text(photo) && ownPicture(call, photo)) as [string, string, string]
  const given = { idcardz, idcardf, idcards }
  const known = data.find(identities, { uid })
  if (known?.status === PASSED && !needsFaceCheck(data, uid))
    throw new Refusal('您已通过实名认证')
  if (!name || name.length > 50)
    throw new Refusal('请输入您的真实姓名')
  // hasOwn keeps inherited names such as "constructor" from being taken for a region.
  if (!Object.hasOwn(idNumberPatterns, region) || !idNumberPatterns[region]?.test(idcard))
    throw new Refusal('证件号码格式不正确')
  if (photos.some(photo => !given[photo]))
    throw new Refusal('请上传证件照片')
  // Leaves out the member's own record, so that applying again doesn't count against them. Three
  // other passed accounts are enough for a refusal.
  if (data.rows(identities, { idcard, status: PASSED }).filter(other => other.uid !== uid).length >= MAX_ACCOUNTS)
    throw new Refusal(`同一证件号最多可认证 ${MAX_ACCOUNTS} 个账号`)

  // Comes after all checks, so a refusal leaves the old record alone. An earlier approval is lost
  // here and has to be given anew.
  data.remove(identities, { uid })
  data.add(identities, { uid, region, name, idcard, ...given, addtime: now() })
}

export function decideIdentity(data: Data, uid: number, passes: boolean, checknote: string) {
  data.change(identities, { uid }, { status: passes ? PASSED : 2, checknote, checktime: now() })
}
