/*
 * Shows who is near and keeps the caller's own profile for that page. One route does three things
 * by its parameters: it clears the position, saves the profile or, with neither, returns the page.
 * The page joins the result of nearbyPage with the saved profile and the member's data.
 */
import type { NearbyPage } from '../../../src/page-ranking/nearby/nearby.dto'
import { attachmentUrl, STORED_ORIGIN, staticUrl } from '../../base/addresses'
import type { Member } from '../../data/members'
import { nearbyProfiles, positions } from '../../data/nearby'
import { nearbyPage } from '../../discovery/nearby'
import { saveNearbyProfile } from '../../discovery/nearbyProfiles'
import type { Call, Routes } from '../../routing'
import { signedIn, success, text } from '../../routing'

/** ms between two updates of the member's position */
const INTERVAL = 600_000

function profilePage(call: Call, { uid, ...member }: Member): NearbyPage {
  const { members, occupations = [], hasPosition } = nearbyPage(call)
  const saved = call.data.find(nearbyProfiles, { uid })
  // Saved values win over those of the member. Without a saved profile the spread adds nothing,
  // and the member's own name and birthday fill the form.
  const { nickname, gender, birthyear, birthmonth, birthday } = { ...member, ...saved }
  const { occupation = '', height = 0, weight = 0, cover = '', pics = [] } = saved ?? {}
  // Pictures go out twice: as full addresses in nearinfo for showing, and as stored in profile for
  // editing.
  return {
    title: '附近的人',
    neardata: { members, occupations, viewgender: 0, hasposition: hasPosition, interlocation: INTERVAL },
    nearinfo: { id: uid, gender, cover: cover && attachmentUrl(cover), pics: pics.map(attachmentUrl), status: Number(saved !== undefined) },
    profile: { nickname, occupation, gender, birthyear, birthmonth, birthday, height, weight, cover, pics, residecity: member.residecity },
    shareinfo: { title: '附近的人', url: `${STORED_ORIGIN}/#/page-ranking/nearby?fromuid=${uid}`, cover: staticUrl('logo.svg'), desc: '看看谁在你身边' },
  }
}

export const routes: Routes = {
  'ranking/nears': nearbyPage,

  'ranking/nearby'(call) {
    const { data, params } = call
    const member = signedIn(call)
    if (text(params.clearexit) === 'true') {
      // Removes the position but leaves the saved profile, so it is still there on the next visit.
      data.remove(positions, { uid: member.uid })
      return success('已清除位置')
    }
    if (text(params.saveprofile) === 'true') {
      saveNearbyProfile(call, member.uid)
      return success('保存成功')
    }
    return profilePage(call, member)
  },
}
