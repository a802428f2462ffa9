/*
 * Converts a group's settings between their stored form and the managers' form, and saves them.
 * groupSettingsOf prepares the values for the form; readSettings takes them back through one
 * reader per field and returns the changes without storing them. saveGroup then writes these,
 * leaves the notice to changeNotice, and tells members' phones to reload if their chat is
 * affected. An invalid field throws before the group is changed.
 */
import type { GroupSettings } from '../../src/core/groups/groups.dto'
import { normalizeFloatIcon, webAddress } from '../../src/shared/groups/floatIcon'
import { attachmentPath, attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { withSitePictures } from '../chat/chatHtml'
import type { Group } from '../data/groups'
import { changeGroup, groupMembers, findGroup } from '../data/groups'
import type { Call } from '../routing'
import { Refusal, text, whole, signedIn, success } from '../routing'
import { isRegion } from '../site/regions'
import { ownPicture } from '../site/uploads'

const MAX_NAME_LENGTH = 30
const MAX_TEXT_LENGTH = 5000

/** The settings of a group, as the managers' form expects them. */
export function groupSettingsOf(group: Group): Partial<GroupSettings> {
  const { name, description, notice, localjoin_mode, position, welcome, welcome_interval, province, city, dist, address, industry, category, tags, gift_credit1, course_share_access, normal_user_post_limit, mute_schedule_start, mute_schedule_end } = group
  // The form gets 0 or 1 for flags, an empty text for a missing commission rate, and the fee in
  // whole units: 1250 becomes 12.5. The readers below turn these back.
  return {
    ...{ name, description, notice, localjoin_mode, position, welcome, welcome_interval, province, city, dist, address, industry, category, tags },
    ...{ gift_credit1, course_share_access, normal_user_post_limit, mute_schedule_start, mute_schedule_end },
    pic: attachmentPath(group.pic),
    description_img: attachmentPath(group.description_img),
    fee: group.fee / 100,
    commission_rate: group.commission_rate ?? '',
    allowpost: Number(group.allowpost),
    protective: Number(group.protective),
    allowjoin: Number(group.allowjoin),
    joinaudit: Number(group.joinaudit),
    ishide: Number(group.ishide),
    auto_invite_join: Number(group.auto_invite_join),
    mute_schedule_enabled: Number(group.mute_schedule_enabled),
    isExpose: Number(isExposed(group)),
    float_icon: normalizeFloatIcon(group.float_icon),
  }
}

/** Whether the group is listed in the public directory, which has to be paid for. */
export const isExposed = ({ isExpose, exposed_until }: Group) => isExpose && exposed_until > Date.now() / 1000

/**
 * Just the two pictures are required, so settings can also be read without a complete group at
 * hand.
 */
type Known = Partial<Group> & Pick<Group, 'pic' | 'description_img'>

/**
 * Objects, arrays, booleans and null become an empty text instead of something like "[object
 * Object]".
 */
const plainValue = (value: unknown) => typeof value === 'string' || typeof value === 'number' ? String(value) : ''

function longText(value: unknown) {
  const written = plainValue(value)
  // Refused rather than cut, so that nobody loses the end of a text unnoticed.
  if (written.length > MAX_TEXT_LENGTH)
    throw new Refusal('内容过长')
  return written
}

const flag = (value: unknown) => whole(value) === 1
/**
 * Moves numbers into the range instead of refusing them: within(0, 1440) turns 1500 into 1440 and
 * -5 into 0.
 */
const within = (least: number, most: number) => (value: unknown) => Math.min(most, Math.max(least, whole(value)))
/**
 * The first argument is also the fallback, so the order counts: oneOf(2, 1) turns 7 into 2.
 */
const oneOf = (...allowed: number[]) => (value: unknown) => allowed.find(one => one === whole(value)) ?? allowed[0]!

/** Accepts a new upload of the caller or the present picture. */
function picture(value: unknown, known: string, call: Call): string {
  const path = text(value)
  // The form sends the present picture back as a path; the stored value is then kept, without
  // asking for an upload. An empty path clears the picture.
  if (!path || path === attachmentPath(known))
    return path && known
  return attachmentUrl(ownPicture(call, path))
}

function amount(value: unknown, most: number, refusal: string): number {
  // An empty field counts as 0. The negated condition also catches NaN, so "abc" is refused;
  // testing for too small or too large would let it through.
  const number = Number(text(value) || 0)
  if (!(number >= 0 && number <= most))
    throw new Refusal(refusal)
  return number
}

/** Clears invalid links instead of refusing them, for fields that the form may hide. */
const usableAddress = (address: string) => address.length <= 2000 && webAddress(address) ? address : ''

function floatIcon(value: unknown, known: Known, call: Call) {
  const { enabled, type, icon, label, link, appid, path, originalId, weburl } = normalizeFloatIcon(value)
  // Just the link of the chosen type is checked strictly, and none while the icon is disabled. The
  // hidden one is cleared below if it is unusable, so it can't block saving.
  const shown = enabled ? type === 'link' ? link : weburl : ''
  if (shown && (shown.length > 2000 || !webAddress(shown)))
    throw new Refusal('链接须为网页地址，以 https:// 开头')
  if (enabled && (type === 'link' ? !link : !appid))
    throw new Refusal(type === 'link' ? '请填写链接' : '请填写小程序 AppID')
  // Compared with the stored address of the icon, so that an unchanged one isn't taken for a new
  // upload.
  const icon_url = picture(icon, known.float_icon?.icon_url ?? '', call)
  return { enabled, type, icon: attachmentPath(icon_url), icon_url, label: label.slice(0, 24), link: usableAddress(link), appid, path, originalId, weburl: usableAddress(weburl) }
}

/** Validates the name of a group, or a member's nickname within one. */
export function checkedName(value: unknown) {
  const written = text(value)
  if (!written || written.length > MAX_NAME_LENGTH)
    throw new Refusal(`名称为1到${MAX_NAME_LENGTH}个字`)
  return written
}

/** Validators of all fields that the form may change; others, such as the exposure, are ignored. */
const readers: { [Field in keyof Group & keyof GroupSettings]?: (value: unknown, known: Known, call: Call) => Group[Field] } = {
  name: checkedName,
  pic: (value, { pic }, call) => picture(value, pic, call),
  description_img: (value, known, call) => picture(value, known.description_img, call),
  // The length is checked on the text as sent, before withSitePictures changes it.
  description: value => withSitePictures(longText(value)),
  notice: value => withSitePictures(longText(value)),
  welcome: longText,
  allowpost: flag,
  protective: flag,
  allowjoin: flag,
  joinaudit: flag,
  ishide: flag,
  auto_invite_join: flag,
  mute_schedule_enabled: flag,
  mute_schedule_start: within(0, 1440),
  mute_schedule_end: within(0, 1440),
  // Stored in hundredths. Rounding is needed because 1.15 * 100 gives 114.99999999999999, which
  // has to become 115.
  fee: value => Math.round(amount(value, 100_000, '进群费用无效') * 100),
  // Empty is stored as null, which is kept apart from a rate of 0.
  commission_rate: value => text(value) === '' ? null : amount(value, 100, '分销比例须在0到100之间'),
  // Whole tickets: 2.9 becomes 2.
  gift_credit1: value => Math.floor(amount(value, 1_000_000, '赠送流量券无效')),
  localjoin_mode: oneOf(0, 1, 2, 3),
  // A malformed position is cleared, not refused.
  position: value => /^-?[\d.]+,-?[\d.]+$/.test(text(value)) ? text(value) : '',
  welcome_interval: oneOf(0, 3, 10, 30, 60),
  province: text,
  city: text,
  dist: text,
  address: value => text(value).slice(0, 200),
  industry: within(0, 1_000_000),
  category: within(0, 1_000_000),
  // "a, b,a,,c,d" becomes "a,b,c": trimmed, without blanks and duplicates, and limited to the
  // first three.
  tags: value => [...new Set(text(value).split(',').map(tag => tag.trim().slice(0, 20)).filter(Boolean))].slice(0, 3).join(),
  course_share_access: oneOf(2, 1),
  normal_user_post_limit: within(0, 99_999),
  float_icon: floatIcon,
}

/** Validates the fields that a form has sent. Fields that it leaves out aren't changed. */
export function readSettings(call: Call, fields: Record<string, unknown>, known: Known): Partial<Group> {
  // Goes through the readers, not the sent fields. Just undefined counts as left out; an empty
  // text is a value and can clear a setting.
  const changes: Partial<Group> = Object.fromEntries(Object.entries(readers)
    .filter(([field]) => fields[field] !== undefined)
    .map(([field, read]) => [field, read(fields[field], known, call)]))
  // Must follow the readers, since it overrides a fee sent along: a form with the join fee
  // switched off may still contain the old amount.
  if (call.params.joinfee !== undefined && whole(call.params.joinfee) !== 1)
    changes.fee = 0
  // Judged by the sent values alone. The stored region isn't consulted, so a form has to send its
  // parts together.
  const { province = '', city = '', dist = '' } = changes
  if (!isRegion(province, city, dist))
    throw new Refusal('所在地区无效')
  return changes
}

/** Changes the group's notice and pushes it to the other members. */
export function changeNotice(data: Data, group: Group, notice: string, writer: number) {
  // This date is in milliseconds.
  changeGroup(data, group, { notice, noticedate: Date.now() })
  for (const { uid } of data.rows(groupMembers, { gid: group.id })) {
    if (uid !== writer)
      data.push(uid, { type: 'changeNotice', groupId: group.id, noticeText: notice })
  }
}

/** Settings that open chats show. The members' phones load the conversation again when one of them changes. */
const shownInChat = ['name', 'allowpost', 'mute_schedule_enabled', 'mute_schedule_start', 'mute_schedule_end', 'normal_user_post_limit', 'float_icon'] as const

export function saveGroup(call: Call, before: Group, fields: Record<string, unknown>) {
  const { data } = call
  // The notice is split off because storing it also sets its date and informs the members.
  const { notice, ...changes } = readSettings(call, fields, before)
  // Undefined means that the picture wasn't sent and passes; an empty text would remove it.
  if (changes.pic === '')
    throw new Refusal('请上传群组头像')
  if (Object.keys(changes).length)
    changeGroup(data, before, changes)
  if (notice !== undefined && notice !== before.notice)
    changeNotice(data, before, notice, signedIn(call).uid)
  // Read again because `before` keeps the old values. Float icons are objects, so they are
  // compared as JSON; `!==` on them would compare identity, not content.
  const after = findGroup(data, before.id)
  if (shownInChat.some(field => JSON.stringify(after?.[field]) !== JSON.stringify(before[field])))
    data.rows(groupMembers, { gid: before.id }).forEach(({ uid }) => data.signal(uid, { type: 'redialog' }))
  return success('保存成功')
}
