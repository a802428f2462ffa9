/*
 * Answers a member's own device about its session, presence, activity time and settings. The ping
 * and logout also accept a call without a member, while the other handlers go through signedIn
 * first. The settings handler serves two purposes: GET returns the settings page, and other
 * methods turn one key and value into a checked patch with settingOf, which is then merged into
 * member.settings.
 */
import type { Member, MemberSettings } from '../data/members'
import type { Routes } from '../routing'
import { maskedMobile } from '../numbers'
import { Refusal, signedIn, success, text, whole } from '../routing'
import { dropSession } from '../sessions'

const switches = [
  'remind_voice',
  'remind_vibrate',
  'post_center',
  'talk_private',
  'validation_apply',
  'allow_search',
  'album_open',
  'recommend',
  'auto_join_group',
] as const

const textSizes = ['sm', 'md', 'lg', 'xl']
const languages = { zh: '简体中文' }

const isSwitch = (key: string): key is typeof switches[number] => (switches as readonly string[]).includes(key)

/**
 * Builds a patch with a single known key, so unlisted keys can't reach the stored settings.
 * Switches accept whatever they get: true, or a value that whole reads as 1, gives 1 and the rest
 * gives 0. The other keys refuse a value that doesn't fit.
 */
function settingOf(key: string, value: unknown): Partial<MemberSettings> {
  if (isSwitch(key))
    return { [key]: value === true || whole(value) === 1 ? 1 : 0 }
  if (key === 'text_size' && textSizes.includes(text(value)))
    return { text_size: text(value) }
  // Object.hasOwn keeps inherited names such as toString from passing as a language.
  if (key === 'language' && Object.hasOwn(languages, text(value)))
    return { language: text(value) }
  // Accepts a bare file name such as cover_1.jpg; a slash or a second dot fails the pattern.
  if (key === 'albumbgurl' && /^[\w-]+\.\w+$/.test(text(value)))
    return { albumbgurl: text(value) }
  throw new Refusal('设置项无效')
}

function settingsPage(member: Member) {
  const nameAt = (provider: string) => member.accounts.find(account => account.provider === provider)?.nickname ?? ''
  return {
    title: '设置',
    langs: languages,
    repassport: member.password !== '',
    account: { mobile: maskedMobile(member.mobile), weixin: nameAt('weixin'), qq: nameAt('qq') },
    cancellation: true,
    cancellation_pending: member.cancellation !== undefined,
    quicklogin: true,
    userset: member.settings,
  }
}

/** What the member's own phone reports and keeps. */
export const accountRoutes: Routes = {
  sessionping: ({ member }) => ({ uid: member?.uid ?? 0 }),

  checkclient(call) {
    signedIn(call)
    return success('已登录')
  },

  'member.logout': ({ member, data }) => {
    if (member)
      dropSession(data, member)
    return success('已退出登录')
  },

  'member.offline': (call) => {
    signedIn(call)
    return { isOnline: whole(call.params.isOnline) }
  },

  'signin.reportActivity': (call) => {
    const { activity } = signedIn(call)
    const type = text(call.params.type)
    if (!['online', 'album'].includes(type))
      throw new Refusal('参数错误')
    // Each report counts for 0 to 7200 seconds: 9000 adds 7200 and -5 adds 0, so a total can't
    // shrink.
    const seconds = Math.min(7200, Math.max(0, whole(call.params.seconds)))
    activity[type] = (activity[type] ?? 0) + seconds
    return { seconds: activity[type] }
  },

  'member.setting': (call) => {
    const member = signedIn(call)
    if (call.method === 'GET')
      return settingsPage(member)
    const { setkey, setvalue, migrate_if_unset } = call.params
    // Checked before the migration test, so an invalid key is refused even if nothing would be
    // stored.
    const setting = settingOf(text(setkey), setvalue)
    // A size that a phone remembers from earlier never replaces one that was chosen since.
    if (text(migrate_if_unset) !== 'true' || member.settings.text_size == null)
      member.settings = { ...member.settings, ...setting }
    // Read after the merge, so a phone whose remembered size was passed over learns the stored
    // one.
    return success('设置成功', { text_size: member.settings.text_size })
  },
}
