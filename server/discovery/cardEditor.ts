/*
 * Turns a member's business card into the data of the edit form, and checks and stores what the
 * form sends back. `cardProfile` supplies the current values together with the choices; `saveCard`
 * accepts values from the same lists of choices. The helpers in between normalise one kind of
 * input each and throw a `Refusal` for what doesn't fit. The WeChat id and its QR code are kept
 * with the member, the other fields with the card.
 */
import type { CardFields, CardMember, CardProfile } from '../../src/page-ranking/profile/profile.dto'
import { attachmentPath, attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { businessCardOf, replaceBusinessCard } from '../data/businessCards'
import { cooperationOptions, identityChoices, interests, purposes, resourceOptions } from '../data/cardChoices'
import { industries, occupations } from '../data/groupCategories'
import type { Member } from '../data/members'
import { changeMember } from '../data/members'
import { parseFields, Refusal, text } from '../routing'
import { isRegion } from '../site/regions'
import { ownPicture } from '../site/uploads'

const MAX_PHOTOS = 3
const MAX_ACHIEVEMENTS = 9
const MAX_IDENTITIES = 3
/** three for each identity */
const MAX_TAGS = 3 * MAX_IDENTITIES
/**
 * Bounds the category codes, whose number isn't limited by a list of choices.
 */
const MAX_CHOICES = 100
const MAX_WECHAT_LENGTH = 40

/** Limits in characters, higher than those of the app's form. */
const maxLengths = {
  self_intro: 500,
  benefits: 500,
  history_achievement: 1000,
  provide_other: 500,
  need_other: 500,
  mode_other: 500,
}

const invalid = () => new Refusal('内容无效，请重新选择')

/** Reads a list that comes as an array or as a text joined by ",". */
const textsIn = (value: unknown) => (Array.isArray(value) ? value : text(value).split(',')).map(text).filter(Boolean)

const MAX_LINK_LENGTH = 1000

/** The link as JSON; empty unless it has both a name and a URL. */
function checkedLink(value: unknown): string {
  const { name, url } = parseFields(value)
  const link = text(name) && text(url) ? JSON.stringify({ name: text(name), url: text(url) }) : ''
  // Measures the JSON, so its quotes, braces and escapes count as well.
  if (link.length > MAX_LINK_LENGTH)
    throw new Refusal('品牌链接过长')
  return link
}

/** Options with their values as texts, as cards store them. */
const optionsOf = (choices: typeof resourceOptions) => choices.map(({ value, name }) => ({ value: String(value), name }))

export function cardProfile(data: Data, { uid, msn, wechat_qrcode }: Member): CardProfile {
  // The six fields named here go into `profile`; the rest of the card goes into `memberData`.
  const { occupation, tags, cover, pics, lookingfor, interest, ...card } = businessCardOf(data, uid)
  const field = { type: 'tags', multi: true }
  // Cover and photos appear twice: as stored in `profile`, and as URLs in `nearinfo`. An empty
  // cover stays empty instead of becoming the URL of nothing.
  return {
    title: '完善资料',
    requires: ['pics', 'occupationmulti'],
    formFields: [
      { ...field, id: 'lookingfor', name: '交友目的', items: purposes, value: lookingfor },
      { ...field, id: 'interest', name: '兴趣爱好', items: interests, value: interest },
    ],
    profile: { occupation, tags, cover, pics, lookingfor, interest },
    nearinfo: { cover: cover && attachmentUrl(cover), pics: pics.map(attachmentUrl) },
    occupations: identityChoices,
    occupationTags: occupations,
    industryTags: industries,
    provideList: optionsOf(resourceOptions),
    needList: optionsOf(resourceOptions),
    modeList: optionsOf(cooperationOptions),
    memberData: { ...card, achievement_images: card.achievement_images.map(attachmentUrl), wechat_no: msn, wechat_qrcode },
  }
}

/**
 * Returns the distinct values in the order given. Without `most`, as many as there are choices may
 * be selected.
 */
function chosen(value: unknown, choices: (string | number)[], most = choices.length): string[] {
  // Duplicates go before the count, so "1,1,3" is two choices.
  const names = [...new Set(textsIn(value))]
  // Choices may be numbers while the input is text, so both sides are compared as texts.
  if (names.length > most || names.some(name => !choices.map(String).includes(name)))
    throw invalid()
  return names
}

/** Accepts codes of categories that no longer exist, since the phone returns them unchanged. */
function checkedCodes(value: unknown): string[] {
  const codes = textsIn(value)
  // Only the form is checked: "2" and "1_11" pass, "1_" and "1_2_3" don't.
  if (codes.length > MAX_CHOICES || codes.some(code => !/^\d+(?:_\d+)?$/.test(code)))
    throw invalid()
  return codes
}

function checkedRegion({ resideprovince, residecities, residedists }: CardMember) {
  const province = text(resideprovince)
  const cities = textsIn(residecities)
  const districts = textsIn(residedists)
  // Any city needs a province that contains it. Without cities, `isRegion(province)` alone
  // decides.
  const isKnown = cities.every(city => province && isRegion(province, city)) && isRegion(province)
  // Districts of several cities share one list, so each needs just one chosen city that contains
  // it. Without cities, any district is refused.
  if (!isKnown || districts.some(district => !cities.some(city => isRegion(province, city, district))))
    throw new Refusal('所在地无效，请重新选择')
  return { resideprovince: province, residecities: cities, residedists: districts }
}

/** Replaces the whole card; fields that are missing are cleared. */
export function saveCard(data: Data, member: Member, given: CardFields & CardMember) {
  const { uid } = member
  // Read before the replacement, because `pictures` compares with what the card held until now.
  const saved = businessCardOf(data, uid)
  const wechat = text(given.wechat_no)
  if (!wechat || wechat.length > MAX_WECHAT_LENGTH)
    throw new Refusal(wechat ? `微信号最多${MAX_WECHAT_LENGTH}个字` : '请填写微信号')
  // Runs over the limits rather than the input, so each of the six texts gets a value and other
  // names are ignored. A text of 500 characters passes a limit of 500, one of 501 doesn't.
  const texts = Object.fromEntries(Object.entries(maxLengths).map(([name, most]) => {
    const written = text(given[name])
    if (written.length > most)
      throw new Refusal(`内容过长，最多${most}个字`)
    return [name, written]
  }))

  // Needed before the tags, since those are chosen from the tags of these identities only.
  const identities = chosen(given.occupation, identityChoices.map(({ title }) => title), MAX_IDENTITIES)
  const code = text(given.wechat_qrcode)

  /** Accepts pictures that are on the card already, and new uploads of the member. */
  function pictures(value: unknown, most: number): string[] {
    // Pictures may arrive as URLs or as paths; one form is needed to compare them with the stored
    // paths.
    const paths = textsIn(value).map(attachmentPath)
    if (paths.length > most)
      throw new Refusal(`最多上传${most}张图片`)
    const known = [saved.cover, ...saved.pics, ...saved.achievement_images]
    // `ownPicture` judges only paths that are new to the card, so saving unchanged pictures
    // doesn't depend on it.
    return paths.map(path => known.includes(path) ? path : ownPicture({ data, member }, path))
  }

  // The checks in this object run before the call itself, so a refusal in one of them leaves the
  // stored card untouched.
  replaceBusinessCard(data, {
    uid,
    ...texts,
    occupation: identities.join(),
    tags: chosen(given.tags, identityChoices.filter(({ title }) => identities.includes(title)).flatMap(({ tags }) => tags), MAX_TAGS),
    brand_link: checkedLink(given.brand_link),
    cover: pictures(given.cover, 1).join(),
    pics: pictures(given.pics, MAX_PHOTOS),
    lookingfor: chosen(given.lookingfor, purposes).join(),
    interest: chosen(given.interest, interests).join(),
    occupation_categories: checkedCodes(given.occupation_categories),
    industry_categories: checkedCodes(given.industry_categories),
    ...checkedRegion(given),
    resource_provided_tags: chosen(given.resource_provided_tags, resourceOptions.map(({ value }) => value)).join(),
    resource_needed_tags: chosen(given.resource_needed_tags, resourceOptions.map(({ value }) => value)).join(),
    cooperation_way_tags: chosen(given.cooperation_way_tags, cooperationOptions.map(({ value }) => value)).join(),
    achievement_images: pictures(given.achievement_images, MAX_ACHIEVEMENTS),
  })
  // A QR code equal to the stored one is kept as it is. A different one must pass `ownPicture` and
  // is stored as a URL, and an empty one clears the field.
  changeMember(data, member, { msn: wechat, wechat_qrcode: code && code !== member.wechat_qrcode ? attachmentUrl(ownPicture({ data, member }, code)) : code })
}
