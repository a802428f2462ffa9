/*
 * Loads the member's card into editable refs, tracks whether they hold unsaved edits, and posts
 * them back as one object. `initData` runs when the page loads and fills the refs from a clone of
 * the reply. The page then edits them through `card`, and `doSumbit` validates, merges and sends
 * them. `data` keeps the reply itself, which goes on supplying the required blocks and the
 * occupations. A notice about a new QR code can change `member` from outside while the scope
 * lives.
 */
import { computed, nextTick, onScopeDispose, ref, shallowRef } from 'vue'
import { type ProfileRecord, takeValue } from '@/components/forms/diyform/answers'
import type { FieldValue, FormField } from '@/components/forms/diyform/fields'
import { usePictures } from '@/components/forms/PictureGrid/usePictures'
import type { Places } from '@/components/forms/RegionCard/districts'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { Picture } from '@/core/uploads'
import { onLoad } from '@/platform/pages'
import { emitQrUpdated, onQrUpdated, type WechatQrNotice } from '@/utils/members/wechatQrNotice'
import { availableTags, choicesOf, identitiesOf, keptLink, linkOf, validationError } from './card'
import type { CardFields, CardMember, CardProfile } from './profile.dto'

const MAX_ACHIEVEMENTS = 9

/** The texts that the page binds, which must exist from the start. */
const emptyTexts = {
  wechat_no: '',
  self_intro: '',
  provide_other: '',
  need_other: '',
  mode_other: '',
  history_achievement: '',
  benefits: '',
  wechat_qrcode: '',
}

/** Takes the texts from the reply, which may omit them. */
const textsOf = (member: CardMember) =>
  Object.fromEntries(Object.entries(emptyTexts).map(([name, none]) => [name, member[name as keyof CardMember] ?? none])) as typeof emptyTexts

/** Edits copies, so leaving without saving changes nothing. Fields that this page doesn't know are sent back unchanged. */
export function useCardEditor() {
  const { data, failed, load } = usePageData(() => core.get<CardProfile | ServerReply>('ranking/profile'))
  const isReady = ref(false)
  const profile = ref<CardFields>({})
  const member = ref<CardMember & typeof emptyTexts>({ ...emptyTexts })
  const formFields = ref<FormField[]>([])
  const link = ref({ name: '', url: '' })
  const cover = ref<Picture>({ path: '', url: '' })
  const pics = shallowRef<Picture[]>([])
  const achievements = usePictures({ most: MAX_ACHIEVEMENTS })

  // Of the achievement pictures only the ids are read, so a change to another property of a
  // picture, such as its url, isn't part of this state.
  const unsaved = useUnsaved(() =>
    [profile.value, member.value, link.value, cover.value, pics.value, achievements.pictures.value.map(({ id }) => id)])
  const { busy, runExclusive } = unsaved

  async function initData() {
    const card = await load()
    if (!card)
      return
    // Cloned because the refs are edited in place and `data` must keep what the server sent. The
    // default covers a reply without `memberData`; `doSumbit` looks at `data`, not at `member`, to
    // tell whether there was one.
    const { profile: fields, memberData = {}, nearinfo } = structuredClone(card)
    // Drop tags that no chosen identity offers any more: the page doesn't show them, so they couldn't be removed.
    const identities = identitiesOf(fields)
    const tags = availableTags(occupations.value, identities)
    // Without the occupation block there are no occupations to check the tags against, so the
    // fields stay as they came. Otherwise, with tags a and b of which only a is still offered, b
    // is dropped.
    profile.value = occupations.value.length ? { ...fields, occupation: identities.join(), tags: fields.tags?.filter(tag => tags.includes(tag)) } : fields
    // The order of the spreads matters: `textsOf` comes after the raw data, so a missing or null
    // text ends up as '', and the normalised choices come last. The three tag fields are joined
    // into one string, so that the choices 3 and 5 become "3,5".
    member.value = {
      ...memberData,
      ...textsOf(memberData),
      occupation_categories: choicesOf(memberData.occupation_categories, memberData.occupation_tags),
      industry_categories: choicesOf(memberData.industry_categories, memberData.industry_tags),
      resource_provided_tags: choicesOf(memberData.resource_provided_tags).join(),
      resource_needed_tags: choicesOf(memberData.resource_needed_tags).join(),
      cooperation_way_tags: choicesOf(memberData.cooperation_way_tags).join(),
    }
    formFields.value = structuredClone(card.formFields)
    link.value = linkOf(memberData)
    cover.value = { path: fields.cover ?? '', url: nearinfo.cover }
    // Paths to send back and addresses to show come in two lists that are matched by position. A
    // path without an address gets an empty url and is still saved.
    pics.value = (fields.pics ?? []).map((path, index) => ({ path, url: nearinfo.pics[index] ?? '' }))
    // For these pictures the server sends one address, which serves as both path and url; saving
    // sends the url.
    achievements.start((memberData.achievement_images ?? []).map(url => ({ path: url, url })))
    isReady.value = true
    // As soon as the form is shown, it reports the first option of its radios.
    await nextTick()
    // Marked after the tick, so that the options reported by the form belong to the saved state.
    // Marked earlier, an untouched page would count as edited.
    unsaved.markSaved()
  }
  onLoad(initData)

  // `onQrUpdated` returns the function that `onScopeDispose` runs at the end. A notice with an
  // empty url is ignored, so it can't clear the code held here.
  onScopeDispose(onQrUpdated(({ url }: WechatQrNotice) => {
    if (url)
      member.value.wechat_qrcode = url
  }))

  const requires = (block: string) => data.value?.requires.includes(block) ?? false
  const occupations = computed(() => requires('occupationmulti') ? data.value?.occupations ?? [] : [])

  // For a region, `takeValue` gets a throwaway record, so what it writes there is lost and the
  // value is stored under the field's id instead. A change whose index matches no field is
  // ignored.
  function onFormChange(change: FieldValue) {
    const field = formFields.value[change.index]
    if (!field)
      return
    const isRegion = field.type === 'city'
    takeValue(field, change, isRegion ? {} : profile.value as ProfileRecord)
    // The card has a region of its own in `member`, so that of a field goes by the field's id.
    if (isRegion)
      profile.value[change.id] = change.value
  }

  // Reading normalises the cities and districts to lists, whichever form the server used. Writing
  // puts the chosen places straight into `member`, from where they are saved.
  const places = computed<Places>({
    get: () => {
      const { resideprovince = '', residecities, residedists } = member.value
      return { resideprovince, residecities: choicesOf(residecities), residedists: choicesOf(residedists) }
    },
    set: chosen => Object.assign(member.value, chosen),
  })

  const doSumbit = () => runExclusive(async () => {
    // Needs a loaded card, as `data.value` is asserted to exist.
    const error = validationError(data.value!, profile.value, member.value)
    // A validation message goes first. Without one, a falsy `stored` means that pictures still
    // have to be uploaded, and nothing is posted.
    if (error || !achievements.stored.value) {
      core.toast(error ?? '还有图片没有上传，请稍候或重试', undefined, 'error')
      return
    }
    // When `pics` is empty but the profile has a list, [] is sent to clear it. The member's part
    // is added only if the reply had `memberData`, since spreading undefined adds nothing, and it
    // wins over profile fields of the same name.
    const written = {
      ...profile.value,
      // Where the server sends no pictures and the member adds none, undefined keeps them out of the request.
      cover: cover.value.path || profile.value.cover,
      pics: pics.value.length ? pics.value.map(({ path }) => path) : profile.value.pics && [],
      ...data.value?.memberData && {
        ...member.value,
        brand_link: keptLink(link.value, member.value.brand_link),
        brand_link_name: link.value.name,
        brand_link_url: link.value.url,
        achievement_images: achievements.stored.value.map(({ url }) => url),
      },
    }
    const reply = await core.post<ServerReply | null>('ranking/profile', { saveprofile: 'true', profile: written })
    if (reply?.type !== 'success') {
      core.report(reply)
      return
    }
    const { wechat_qrcode } = member.value
    // Reached only after a successful save, so this page doesn't announce a code that the server
    // refused. An empty code isn't announced at all.
    if (wechat_qrcode) {
      core.userinfo = { ...core.userinfo, wechat_qrcode }
      emitQrUpdated(wechat_qrcode)
    }
    unsaved.finish(String(reply.message ?? ''))
  })

  const card = { profile, member, formFields, link, cover, pics, achievements, places }
  return { data, failed, isReady, initData, requires, occupations, card, onFormChange, busy, doSumbit }
}
