import type { Routes } from '../routing'
import { cardProfile, saveCard } from '../discovery/cardEditor'
import { rankingPage } from '../discovery/rankings'
import { isFields, Refusal, signedIn, success, text } from '../routing'

/** Stands in for a map service, which would know every street. */
const cities = [
  ['北京市', '北京市', 39.9, 116.4],
  ['上海市', '上海市', 31.23, 121.47],
  ['广东省', '广州市', 23.13, 113.26],
  ['广东省', '深圳市', 22.54, 114.06],
  ['浙江省', '杭州市', 30.25, 120.16],
  ['江苏省', '南京市', 32.06, 118.8],
  ['四川省', '成都市', 30.57, 104.07],
  ['湖北省', '武汉市', 30.59, 114.3],
  ['陕西省', '西安市', 34.34, 108.94],
] as const

/** degrees */
const REACH = 1

export const routes: Routes = {
  ranking: rankingPage,

  'ranking/profile'(call) {
    const member = signedIn(call)
    if (text(call.params.saveprofile) !== 'true')
      return cardProfile(call.data, member)
    saveCard(call.data, member, isFields(call.params.profile) ? call.params.profile : {})
    return success('保存成功')
  },

  'ranking/getAddress'(call) {
    const [lat = Number.NaN, lng = Number.NaN] = text(call.params.location).split(',').map(Number)
    const found = cities.find(([, , north, east]) => Math.hypot(lat - north, lng - east) < REACH)
    if (!found)
      throw new Refusal('未找到该位置的地址')
    const [province, city] = found
    return success('', { data: { address: province === city ? city : province + city, ad_info: { nation: '中国', province, city, district: '' } } })
  },
}
