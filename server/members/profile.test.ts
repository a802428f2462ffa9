// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { OrvaneServer } from '../app'
import { findMember, members } from '../data/members'
import { phone, start } from '../testing'

/**
 * Assigned again before each test, so that a test sees no field that an earlier one has saved.
 */
let app: OrvaneServer
/**
 * Saves a single field as member 1, the member whose row the tests below then read with
 * `findMember`.
 */
const save = (setkey: string, setvalue: unknown) => phone(app, 1).post('member.account', { setkey, setvalue, savespset: 'true' })

beforeEach(() => {
  [app] = start()
})

it('returns saved fields, and a QR code of the member', async () => {
  // The fields go in one call each, so a failure points at its key. Gender 0 is among them because
  // it is a valid choice and must not be taken for a missing value.
  for (const [key, value] of Object.entries({ userid: 'Lin_2026', email: 'lin@example.com', bio: '看云', gender: 0, crowd_category_id: 2 }))
    expect(await save(key, value)).toMatchObject({ type: 'success' })
  const page = await phone(app, 1).get<{ qrcode: string }>('member.account')
  // The mobile number comes back masked, and the category name is looked up from id 2, since the
  // test saves only the id.
  expect(page).toMatchObject({
    userinfo: { userid: 'Lin_2026', email: 'lin@example.com', bio: '看云', gender: 0, mobile: '138****0001' },
    crowd_category_id: 2,
    crowd_category_name: '个体商户',
  })
  // The QR code must be an address that the app itself answers with an image.
  expect((await app.fetch(new Request(page.qrcode))).headers.get('content-type')).toBe('image/png')
})

it('clears city and district when the province changes', async () => {
  app.data.change(members, { uid: 1 }, { resideprovince: '浙江省', residecity: '杭州市', residedist: '西湖区' })
  // 东莞市 is accepted because the province has been saved before it. The district is never saved
  // here, so its empty value at the end shows that the change has cleared it.
  await save('resideprovince', '广东省')
  await save('residecity', '东莞市')
  // Saving the same city a second time must succeed too.
  expect(await save('residecity', '东莞市')).toMatchObject({ type: 'success' })
  expect(findMember(app.data, 1)).toMatchObject({ resideprovince: '广东省', residecity: '东莞市', residedist: '' })
})

it('accepts a new WeChat id with the present QR code', async () => {
  const member = () => findMember(app.data, 2)!
  // Read before the WeChat id changes, so that the second call sends the code that is already
  // stored.
  const { wechat_qrcode } = member()
  const post = (setkey: string, setvalue: string) => phone(app, 2).post('member.account', { setkey, setvalue })
  expect(await post('msn', 'new-id')).toMatchObject({ type: 'success' })
  expect(await post('wechat_qrcode', wechat_qrcode)).toMatchObject({ type: 'success' })
  expect(member()).toMatchObject({ msn: 'new-id', wechat_qrcode })
})

// 13800000002 fails because an account must begin with a letter, while orvane1001 has the form
// that registration builds from a uid.
it.each([
  ['userid', 'CHENMO88', '该账号已被使用，请换一个'],
  ['userid', 'orvane1001', '该账号已被使用，请换一个'],
  ['userid', '13800000002', '账号须以字母开头，由6-20位字母、数字、下划线或减号组成'],
  ['mobile', '13912345678', '该信息不能在此修改'],
  ['credit1', 9999, '该信息不能在此修改'],
  ['avatar', '../orvane.db', '图片无效，请重新上传'],
  ['residecity', '杭州市', '所在地无效，请重新选择'],
  ['gender', 3, '选项无效，请重新选择'],
  ['crowd_category_id', 99, '选项无效，请重新选择'],
  ['nickname', ' ', '内容不能为空'],
])('refuses the %s %j', async (key, value, message) => {
  const before = findMember(app.data, 1)
  expect(await save(key, value)).toMatchObject({ type: 'error', message })
  // Comparing the whole member shows that a refused value leaves no partial change.
  expect(findMember(app.data, 1)).toEqual(before)
})
