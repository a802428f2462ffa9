import { expect, it } from 'vitest'
import { send, start } from '../testing'

interface Found { data: { title: string, address: string, location: { lat: number, lng: number } }[] }

it('finds a distant place by its name, and its region by the position', async () => {
  const [app] = start()
  const { data: [bund] } = await send<Found>(app, `/ws/place/v1/search?keyword=${encodeURIComponent('外滩')}&boundary=nearby(30.25,120.15,1000,1)`)
  expect(bund).toMatchObject({ title: '外滩', address: '上海市黄浦区' })
  const { lat, lng } = bund!.location
  expect(await send(app, `/ws/geocoder/v1/?location=${lat},${lng}`)).toMatchObject({ status: 0, result: { ad_info: { city: '上海市' } } })
  expect(await send(app, '/ws/geocoder/v1/?location=here')).not.toMatchObject({ status: 0 })
})

it.each([
  ['公园', '路公园'],
  ['西湖', '西湖'],
])('lists the nearest place with "%s" in its name first', async (keyword, title) => {
  const [app] = start()
  const { data: [first] } = await send<Found>(app, `/ws/place/v1/search?keyword=${encodeURIComponent(keyword)}&boundary=nearby(30.25,120.15,1000,1)`)
  expect(first?.title).toContain(title)
})
