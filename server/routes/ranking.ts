/*
 * Serves the ranking page, the member's own card and the address of a position. The card route
 * reads or saves depending on saveprofile.
 */
import { coordinatesOf } from '../base/coordinates'
import { cardProfile, saveCard } from '../discovery/cardEditor'
import { rankingPage } from '../discovery/rankings'
import { placesNear, regionAt } from '../map/town'
import type { Routes } from '../routing'
import { isRecord, Refusal, signedIn, success, text } from '../routing'

export const routes: Routes = {
  ranking: rankingPage,

  'ranking/profile'(call) {
    const member = signedIn(call)
    if (text(call.params.saveprofile) !== 'true')
      return cardProfile(call.data, member)
    // A profile that isn't a record is saved as an empty one, so saveCard can count on an object.
    saveCard(call.data, member, isRecord(call.params.profile) ? call.params.profile : {})
    return success('保存成功')
  },

  'ranking/getAddress'(call) {
    // Expects two parts joined by a comma. The cast doesn't check that, so coordinatesOf has to
    // deal with other input.
    const place = coordinatesOf(...text(call.params.location).split(',') as [string, string])
    const region = place && regionAt(place)
    if (!region)
      throw new Refusal('未找到该位置的地址')
    const { province, city, district } = region
    return success('', { data: { address: placesNear(place)[0]!.address, ad_info: { nation: '中国', province, city, district } } })
  },
}
