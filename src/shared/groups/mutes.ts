import { positiveInteger } from '../positiveInteger'
import { siteDate } from '../siteTime'
import { twoDigits } from '../timeText'

/** The durations for muting a member, in hours; the server receives the index. 0 ends the mute, -1 is permanent. */
export const FORBIDDEN_HOURS = [0, 1, 6, 24, 168, 360, 720, -1] as const
export const FORBIDDEN_LABELS = ['取消', '1小时', '6小时', '1天', '7天', '15天', '30天', '永久'] as const

/** The value of `notalking` for a permanent mute. 0 means not muted, any other value is the end of the mute in seconds. */
const MUTED_FOR_GOOD = 1

const FOR_GOOD_INDEX = FORBIDDEN_HOURS.length - 1

export const isValidForbiddenIndex = (index: unknown): index is number => Number.isInteger(index) && Number(index) in FORBIDDEN_HOURS

/** The value of `notalking` for a preset. */
export function mutedUntil(index: number, now = seconds()): number {
  const hours = FORBIDDEN_HOURS[index] ?? 0
  return hours < 0 ? MUTED_FOR_GOOD : hours && now + hours * 3600
}

/** The preset of a current mute. Only a permanent one has a preset, since the others have been running for some time. */
export const notalkingToPresetIndex = (notalking: unknown) => positiveInteger(notalking) === MUTED_FOR_GOOD ? FOR_GOOD_INDEX : 0

interface MuteState {
  active: boolean
  isPermanent: boolean
  /** short, for a badge */
  label: string
  fullText: string
}

const seconds = () => Math.floor(Date.now() / 1000)

const units = [[86_400, '天', '天'], [3600, 'h', '小时'], [60, '分', '分钟']] as const

export function formatMuteRemaining(notalking: unknown, now = seconds()): MuteState {
  const until = positiveInteger(notalking)
  if (until === MUTED_FOR_GOOD)
    return { active: true, isPermanent: true, label: '永久', fullText: '永久禁言' }
  const left = until - now
  if (left <= 0)
    return { active: false, isPermanent: false, label: '', fullText: '' }
  const [length, short, long] = units.find(([length]) => left >= length) ?? units[2]
  const count = Math.max(1, Math.floor(left / length))
  return { active: true, isPermanent: false, label: `${count}${short}`, fullText: `剩余 ${count} ${long}` }
}

/** The text about a current mute; empty for members who aren't muted. */
export function formatMuteUntilText(notalking: unknown, now = seconds()): string {
  const { active, isPermanent, fullText } = formatMuteRemaining(notalking, now)
  if (!active)
    return ''
  if (isPermanent)
    return '当前状态：永久禁言中'
  const end = siteDate(positiveInteger(notalking) * 1000)
  const day = [end.getFullYear(), end.getMonth() + 1, end.getDate()].map(twoDigits).join('-')
  return `当前禁言至 ${day} ${twoDigits(end.getHours())}:${twoDigits(end.getMinutes())}（${fullText}）`
}
