import { beforeEach, expect, it, vi } from 'vitest'
import { request } from '@/platform/http'
import { storage } from '@/platform/storage'
import { ui } from '@/platform/ui'
import { locate, type Region, type RegionNode } from './regions'
import { useRegionPicker, type Level, type RegionPickerOptions } from './useRegionPicker'

vi.mock('@/platform/http', () => ({ request: vi.fn() }))

const names = (...list: string[]): RegionNode[] => list.map(name => ({ name }))
const regions: RegionNode[] = [
  { name: '甲省', children: [{ name: '一市', children: names('东区', '西区') }, { name: '二市', children: [] }] },
  { name: '乙省', children: [{ name: '一市', children: names('东区', '南区') }] },
]
const region = (province = '', city = '', dist = ''): Region => ({ province, city, dist })

beforeEach(() => {
  storage.clear()
  vi.mocked(request).mockReset().mockResolvedValue({ status: 200, data: regions, headers: new Headers() })
})

async function picker(fields: Level, options: Partial<RegionPickerOptions> = {}) {
  const it = useRegionPicker({ fields: () => fields, useUnlimited: false, ...options })
  await it.load()
  return it
}

it.each([
  ['by all names', region('甲省', '一市', '西区'), [0, 0, 1]],
  ['by the city alone: the last one', region('', '一市'), [1, 0, -1]],
  ['by the district alone: the last one', region('', '', '东区'), [1, 0, 0]],
  ['within the given province', region('甲省', '', '东区'), [0, 0, 0]],
  ['not at all', region('丙省', '一市', '东区'), [-1, -1, -1]],
])('finds a region %s', (_, wanted, positions) => expect(locate(regions, wanted)).toEqual(positions))

it('downloads the list once, and caches only valid ones', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.mocked(request).mockResolvedValueOnce({ status: 404, data: '<html>', headers: new Headers() })
  const first = await picker('city')
  expect([first.failed.value, ui.toast?.text]).toEqual([true, '地区列表加载失败'])
  await first.load()
  expect(first.rows.value[0]?.items).toEqual(['甲省', '乙省'])
  await picker('city')
  expect(request).toHaveBeenCalledTimes(2)
})

it('accepts objects in place of lists', async () => {
  vi.mocked(request).mockResolvedValueOnce({ status: 200, data: { 33: { name: '甲省', children: { 1: { name: '一市' } } } }, headers: new Headers() })
  const { rows } = await picker('city')
  expect(rows.value.map(({ items }) => items)).toEqual([['甲省'], ['一市']])
})

it('asks for what is missing, but not for a district where there is none', async () => {
  const { choose, check, region: chosen } = await picker('dist')
  expect([check(), ui.toast?.text]).toEqual([false, '请选择省份'])
  choose('dist', 1)
  expect(chosen.value).toEqual(region('甲省', '一市', '西区'))
  choose('city', 1)
  expect([chosen.value, check()]).toEqual([region('甲省', '二市'), true])
})

it('starts with "不限", or with the given region after it', async () => {
  const open = await picker('dist', { useUnlimited: true })
  expect([open.rows.value.map(row => row.text), open.check(), open.region.value]).toEqual([['不限', '不限', '不限'], true, region()])

  const { rows, choose, region: chosen, clear } = await picker('dist', { useUnlimited: true, province: '乙省' })
  expect(rows.value.map(row => row.index)).toEqual([2, 0, 0])
  choose('city', 1)
  choose('dist', 2)
  expect(chosen.value).toEqual(region('乙省', '一市', '南区'))
  choose('city', 0)
  expect(chosen.value).toEqual(region('乙省'))
  clear()
  expect(rows.value.map(row => row.index)).toEqual([0, 0, 0])
})
