/*
 * Keeps a choice of province, city and district and turns it into a query for the server. A tap
 * changes `regionSelect` at once, and the columns are derived from it. Only `finish` carries the
 * choice over to `chosen` and the label and calls `onChosen`, so a half-made choice leaves the
 * query as it was.
 */
import { computed, ref, shallowRef } from 'vue'
import { loadRegions, type RegionNode } from '@/components/forms/citypicker/regions'
import { core } from '@/core'

const country = '全国'
const wholeProvince = '全市'
const wholeCity = '全区'
/** another name for all districts or cities, which some lists contain */
const wholeProvinceAlias = '全省'
const all = [country, wholeProvinceAlias, wholeProvince, wholeCity]

/**
 * This entry and the next are shared by all branches of the tree, so a change to one would show up
 * everywhere.
 */
const district = { name: wholeCity }
const city = { name: wholeProvince, children: [district] }

/**
 * Puts an entry for "all" first on each level. `find` relies on this order when it falls back to
 * the first node.
 */
const withAll = (regions: RegionNode[]): RegionNode[] => [
  { name: country, children: [city] },
  ...regions.map(({ name, children = [] }) => ({
    name,
    children: [city, ...children.map(({ name, children = [] }) => ({ name, children: [district, ...children] }))],
  })),
]

/** A filter by region. A choice takes effect once it is complete, or when the member chooses all of a province or city. */
export function useRegionFilter(name: string, onChosen: () => void) {
  // Holds the entry for the whole country alone until the regions arrive, and keeps it if loading
  // fails.
  const regionTree = shallowRef(withAll([]))
  const regionSelect = ref({ pName: country, cName: wholeProvince, dName: wholeCity })
  /** the last complete choice */
  const chosen = ref(regionSelect.value)
  const regionName = ref(name)

  // An unknown name leads to the first node, so the next column still has entries.
  const find = (nodes: RegionNode[], name: string) => nodes.find(node => node.name === name) ?? nodes[0]
  const cities = computed(() => find(regionTree.value, regionSelect.value.pName)?.children ?? [])
  const districts = computed(() => find(cities.value, regionSelect.value.cName)?.children ?? [])

  async function loadTree() {
    try {
      regionTree.value = withAll(await loadRegions())
    }
    catch (error) {
      console.error('Loading the regions failed:', error)
      core.toast('地区列表加载失败')
    }
  }

  // `chosen` takes over the object itself. This works because each choice replaces `regionSelect`
  // instead of changing its fields. `onChosen` comes last, so that it already finds the new query.
  function finish(name: string) {
    regionName.value = name
    chosen.value = regionSelect.value
    onChosen()
  }

  function chooseProvince(pName: string) {
    // The lower levels are reset, because a city of the former province wouldn't exist in the new
    // one.
    regionSelect.value = { pName, cName: wholeProvince, dName: wholeCity }
    if (pName === country || pName === wholeProvinceAlias)
      finish(pName)
  }

  function chooseCity(cName: string) {
    const { pName } = regionSelect.value
    regionSelect.value = { pName, cName, dName: wholeCity }
    if (cName === wholeProvince || cName === wholeProvinceAlias)
      finish(pName)
  }

  function chooseDistrict(dName: string) {
    const { pName, cName } = regionSelect.value
    regionSelect.value = { pName, cName, dName }
    // The label names the smallest region that isn't "all": with a city chosen and 全区 as district,
    // it is the city.
    if (pName === country || cName === wholeProvince)
      finish(pName)
    else
      finish(dName === wholeCity ? cName : dName)
  }

  // Not awaited, so the filter is usable at once; `loadTree` handles its own errors.
  void loadTree()
  const columns = computed(() => [
    { name: '省份', nodes: regionTree.value, chosen: regionSelect.value.pName, choose: chooseProvince },
    { name: '城市', nodes: cities.value, chosen: regionSelect.value.cName, choose: chooseCity },
    { name: '区县', nodes: districts.value, chosen: regionSelect.value.dName, choose: chooseDistrict },
  ])

  /** the query for the server; empty levels stand for everything */
  const region = computed(() => {
    // A province with 全市 and 全区 gives its name and two empty texts.
    const { pName, cName, dName } = chosen.value
    const [resideprovince = '', residecity = '', residedist = ''] = [pName, cName, dName].map(name => all.includes(name) ? '' : name)
    return { resideprovince, residecity, residedist }
  })

  return { chosen, region, regionName, columns }
}
