/*
 * Checks the map service through its HTTP routes, and `mayLieIn` directly with points of known
 * cities. The searches start from one point in Hangzhou, so a result in Shanghai shows that
 * landmarks are found at any distance.
 */
import { expect, it } from 'vitest'
import { send, start } from '../testing'
import { mayLieIn } from './town'

interface Found { data: { title: string, address: string, location: { lat: number, lng: number } }[] }

it('finds a distant place by its name, and its region by the position', async () => {
  const [app] = start()
  const { data: [bund] } = await send<Found>(app, `/ws/place/v1/search?keyword=${encodeURIComponent('外滩')}&boundary=nearby(30.25,120.15,1000,1)`)
  expect(bund).toMatchObject({ title: '外滩', address: '上海市黄浦区' })
  const { lat, lng } = bund!.location
  expect(await send(app, `/ws/geocoder/v1/?location=${lat},${lng}`)).toMatchObject({ status: 0, result: { ad_info: { city: '上海市' } } })
  // Without a comma there is no longitude, so the reply carries an error status.
  expect(await send(app, '/ws/geocoder/v1/?location=here')).not.toMatchObject({ status: 0 })
})

// Generated titles join a street and a kind, as in 梧桐路公园, so 路公园 tells a nearby generated park
// from a landmark.
it.each([
  ['公园', '路公园'],
  ['西湖', '西湖'],
])('lists the nearest place with "%s" in its name first', async (keyword, title) => {
  const [app] = start()
  const { data: [first] } = await send<Found>(app, `/ws/place/v1/search?keyword=${encodeURIComponent(keyword)}&boundary=nearby(30.25,120.15,1000,1)`)
  expect(first?.title).toContain(title)
})

const points = {
  杭州: { lat: 30.25, lng: 120.15 },
  绍兴: { lat: 30.03, lng: 120.58 },
  嘉兴: { lat: 30.75, lng: 120.76 },
  温州: { lat: 28, lng: 120.7 },
  成都: { lat: 30.64, lng: 104.04 },
  喀什: { lat: 39.47, lng: 75.99 },
}

it.each<[string, (keyof typeof points)[], (keyof typeof points)[]]>([
  ['浙江省 杭州市', ['杭州'], ['绍兴', '温州']],
  ['浙江省 绍兴市', ['绍兴'], ['杭州']],
  ['浙江省 嘉兴市', ['嘉兴'], ['杭州', '喀什']],
  ['浙江省 温州市 鹿城区', ['温州'], ['绍兴']],
  ['四川省 成都市 武侯区', ['成都'], ['温州']],
  ['浙江省', ['杭州', '嘉兴', '温州'], ['成都', '喀什']],
  ['新疆维吾尔自治区 喀什地区', ['喀什'], ['温州']],
])('%s takes in %j but not %j, with or without a landmark of its own', (names, inside, outside) => {
  // Missing levels become empty strings, which match everywhere: 浙江省 alone sets neither city nor
  // district.
  const [province = '', city = '', district = ''] = names.split(' ')
  // Filtering keeps the order, so equality with `inside` proves both that its points are accepted
  // and that those of `outside` are rejected.
  expect([...inside, ...outside].filter(name => mayLieIn(points[name], { province, city, district }))).toEqual(inside)
})
