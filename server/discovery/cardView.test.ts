// @vitest-environment node
import { expect, it } from 'vitest'
import type { CardProfile } from '../../src/page-ranking/profile/profile.dto'
import type { CardView } from '../../src/page-recommend/recommend.dto'
import { businessCards } from '../data/businessCards'
import { type Phone, start } from '../testing'

/**
 * The same bytes serve for every upload here.
 */
const pixel = Buffer.from('R0lGODlhAQABAAAAACw=', 'base64')

const load = (phone: Phone) => phone.get<CardProfile>('ranking.profile')
const save = (phone: Phone, profile: object) => phone.post('ranking.profile', { saveprofile: 'true', profile })
/**
 * Returns both path and URL, because the tests send pictures in either form.
 */
const upload = async (phone: Phone) => (await phone.upload<{ message: { path: string, url: string } }>('attach.upload', pixel, { type: 'image' })).message

it('stores a card as it was written, and clears fields that the next one leaves out', async () => {
  // The app comes first, then a phone for each uid in order: Wang is member 4, Chen member 2.
  const [, wang, chen] = start(4, 2)
  const pictures = [await upload(wang), await upload(wang)]
  // The cast spares the checks for undefined that elements of a plain array may need.
  const [cover, photo] = pictures as [typeof pictures[0], typeof pictures[0]]
  const fields = { occupation: '企业主,自由职业', tags: ['初创公司', '可远程'], cover: cover.path, pics: [photo.path], lookingfor: '寻找合作', interest: '徒步,美食' }
  // `self_intro` has exactly the 500 characters allowed. The pictures are URLs here but paths in
  // `fields`, so both forms are covered. The link is compared as text, so it must be written as
  // `JSON.stringify` writes it, with the name first.
  const member = {
    wechat_no: 'wang-wx',
    wechat_qrcode: cover.url,
    brand_link: '{"name":"官网","url":"https://example.com"}',
    self_intro: '字'.repeat(500),
    occupation_categories: ['1_11', '2'],
    industry_categories: ['100_101'],
    resideprovince: '浙江省',
    residecities: ['杭州市', '宁波市'],
    residedists: ['西湖区'],
    resource_provided_tags: '1,3',
    resource_needed_tags: '',
    cooperation_way_tags: '2',
    provide_other: '机床',
    need_other: '',
    mode_other: '',
    history_achievement: '十年',
    achievement_images: [photo.url, cover.url],
    benefits: '面包',
  }
  expect(await save(wang, { ...fields, ...member })).toMatchObject({ type: 'success' })
  expect(await load(wang)).toMatchObject({ profile: fields, nearinfo: { cover: cover.url, pics: [photo.url] }, memberData: member })
  // Another member sees names instead of numbers: "1,3" becomes two resources, followed by the
  // text in `provide_other`.
  expect((await chen.get<{ data: CardView }>('member.profile', { uid: 4 })).data).toMatchObject({ provide_res: '客户资源、技术支持、机床', coop_mode: '资源互换', history_imgs: [photo.url, cover.url] })

  // The WeChat id is the only field that a card can't do without.
  expect(await save(wang, { wechat_no: 'wang-wx' })).toMatchObject({ type: 'success' })
  const { profile, memberData } = await load(wang)
  // Leaves out the two values that must survive; everything else is expected to be empty.
  const texts = [...Object.values(profile!), ...Object.entries(memberData!).flatMap(([name, value]) => ['uid', 'wechat_no'].includes(name) ? [] : [value])]
  // Lists are flattened first, and `join` turns null and undefined into nothing, so a single
  // leftover value makes this fail.
  expect(texts.flat().join('')).toBe('')
})

// Each case breaks one rule, and the message shows that this rule was the one that refused.
it.each([
  ['no WeChat id', { wechat_no: ' ' }, '请填写微信号'],
  ['a text that is too long', { self_intro: '字'.repeat(501) }, '内容过长，最多500个字'],
  ['a fourth identity', { occupation: '企业主,渠道商,职场人士,投资人' }, '内容无效，请重新选择'],
  ['a tag of an identity that isn’t chosen', { occupation: '企业主', tags: ['短视频'] }, '内容无效，请重新选择'],
  ['a district elsewhere', { resideprovince: '浙江省', residecities: ['宁波市'], residedists: ['西湖区'] }, '所在地无效，请重新选择'],
  ['a file that nobody uploaded', { achievement_images: ['../orvane.db'] }, '图片无效，请重新上传'],
])('refuses %s and keeps the card', async (_, given, message) => {
  const [app, chen] = start(2)
  const before = app.data.find(businessCards, { uid: 2 })
  // `given` comes last so that the first case can replace the valid WeChat id.
  expect(await save(chen, { wechat_no: 'chen', ...given })).toMatchObject({ type: 'error', message })
  // Guards against a card that is partly written before the refusal.
  expect(app.data.find(businessCards, { uid: 2 })).toEqual(before)
})
