/*
 * Shows the settings page and saves one setting per call. `settingOf` turns the key and value from
 * the request into an object with a single checked entry or refuses them, so `changeSettings` gets
 * only known keys with fitting values.
 */
import type { SettingsReply } from '../../../src/page-member/setting/setting.dto'
import type { Data } from '../../base/database'
import type { Member, MemberSettings } from '../../data/members'
import { providerAccountsOf, changeSettings, memberSettingsOf } from '../../data/members'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, text, whole } from '../../routing'
import { maskedMobile } from '../../signIn/mobileNumbers'

/**
 * Settings that are stored as 1 or 0. `settingOf` accepts any key listed here without further
 * code.
 */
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
  'show_in_crowd',
]

const textSizes = ['sm', 'md', 'lg', 'xl']

/**
 * Apart from the switches, a key must come with a fitting value, or it falls through to the
 * refusal: `text_size` with `xxl` ends there. A switch takes any value, and whatever isn't true or
 * 1 turns it off.
 */
function settingOf(key: string, value: unknown): Partial<MemberSettings> {
  if (switches.includes(key))
    return { [key]: value === true || whole(value) === 1 ? 1 : 0 }
  if (key === 'text_size' && textSizes.includes(text(value)))
    return { text_size: text(value) }
  if (key === 'language' && text(value) === 'zh')
    return { language: text(value) }
  // Accepts a plain file name with one dot, such as `bg_1.webp`. A slash or a second dot fails the
  // pattern.
  if (key === 'albumbgurl' && /^[\w-]+\.\w+$/.test(text(value)))
    return { albumbgurl: text(value) }
  throw new Refusal('设置项无效')
}

/**
 * The password and the closing reason are reduced to yes or no, and the mobile number is masked.
 */
function settingsPage(data: Data, { uid, mobile, password, cancellation }: Member): SettingsReply {
  const accounts = providerAccountsOf(data, uid)
  const nameAt = (provider: string) => accounts.find(account => account.provider === provider)?.nickname ?? ''
  return {
    title: '设置',
    repassport: password !== '',
    account: { mobile: maskedMobile(mobile), weixin: nameAt('weixin'), qq: nameAt('qq') },
    cancellation: true,
    cancellation_pending: cancellation !== '',
    quicklogin: true,
    userset: memberSettingsOf(data, uid),
  }
}

export const routes: Routes = {
  'member/setting'(call) {
    const { data, params } = call
    const member = signedIn(call)
    if (call.method === 'GET')
      return settingsPage(data, member)

    // Read before the change, since it decides about the migration below and is the size to report
    // when another setting is saved.
    const { text_size } = memberSettingsOf(data, member.uid)
    // Runs before the migration test, so an invalid setting is refused even when the stored size
    // would be kept.
    const setting = settingOf(text(params.setkey), params.setvalue)
    // An older app sends the text size that it had stored on the phone, which mustn't replace a newer choice.
    if (text(params.migrate_if_unset) === 'true' && text_size !== null)
      return success('设置成功', { text_size })
    changeSettings(data, member.uid, setting)
    return success('设置成功', { text_size: setting.text_size ?? text_size })
  },
}
