import type { NearbyPage, NearbyProfile } from '../../../src/page-ranking/nearby/nearby.dto'
import type { Member } from '../../data/members'
import type { Call, Routes } from '../../routing'
import { attachmentUrl, STORED_ORIGIN, staticUrl } from '../../base/addresses'
import { nearbyProfiles, nearbyReviews, positions } from '../../data/nearby'
import { nearbyPage } from '../../discovery/nearby'
import { checkedBirthday, checkedNickname } from '../../members/registration'
import { isFields, Refusal, signedIn, success, text, whole } from '../../routing'
import { ownPicture } from '../../site/uploads'

const MOST_PICTURES = 3
const LONGEST_OCCUPATION = 20
/** ms between two looks at where the member is */
const INTERVAL = 600_000

function profilePage(call: Call, { uid, ...member }: Member): NearbyPage {
  const { members, occupations = [], hasPosition } = nearbyPage(call)
  const kept = call.data.find(nearbyProfiles, { uid })
  const { nickname, gender, birthyear, birthmonth, birthday } = { ...member, ...kept }
  const { occupation = '', height = 0, weight = 0, cover = '', pics = [] } = kept ?? {}
  return {
    title: '附近的人',
    neardata: { members, occupations, viewgender: 0, hasposition: hasPosition, interlocation: INTERVAL },
    nearinfo: { id: uid, gender, cover: cover && attachmentUrl(cover), pics: pics.map(attachmentUrl), status: Number(kept !== undefined) },
    profile: { nickname, occupation, gender, birthyear, birthmonth, birthday, height, weight, cover, pics, residecity: member.residecity },
    shareinfo: { title: '附近的人', url: `${STORED_ORIGIN}/#/page-ranking/nearby?fromuid=${uid}`, cover: staticUrl('logo.svg'), desc: '看看谁在你身边' },
  }
}

function within(value: unknown, least: number, most: number, name: string): number {
  const number = whole(value)
  if (number < least || number > most)
    throw new Refusal(`请填写真实的${name}`)
  return number
}

function checkedNearbyProfile(call: Call, uid: number) {
  const { data, params } = call
  const given: Partial<Record<keyof NearbyProfile, unknown>> = isFields(params.profile) ? params.profile : {}
  const kept = data.find(nearbyProfiles, { uid })
  const known = kept ? [kept.cover, ...kept.pics] : []
  const [cover = '', ...pics] = [given.cover, ...Array.isArray(given.pics) ? given.pics : []].map(text).map(path => known.includes(path) ? path : ownPicture(call, path))
  if (pics.length > MOST_PICTURES)
    throw new Refusal(`最多上传${MOST_PICTURES}张图片`)
  const occupation = text(given.occupation)
  if (!occupation || occupation.length > LONGEST_OCCUPATION)
    throw new Refusal(occupation ? `职业最多${LONGEST_OCCUPATION}个字` : '职业不能为空')
  return {
    uid,
    cover,
    pics,
    occupation,
    nickname: checkedNickname(given.nickname),
    gender: whole(given.gender) === 2 ? 2 : 1,
    ...checkedBirthday(given),
    height: within(given.height, 50, 250, '身高'),
    weight: within(given.weight, 20, 300, '体重'),
  }
}

export const routes: Routes = {
  'ranking/nears': nearbyPage,

  'ranking/nearby'(call) {
    const { data, params } = call
    const member = signedIn(call)
    if (text(params.clearexit) === 'true') {
      data.remove(positions, { uid: member.uid })
      return success('已清除位置')
    }
    if (text(params.saveprofile) === 'true') {
      const profile = checkedNearbyProfile(call, member.uid)
      data.remove(nearbyProfiles, { uid: member.uid })
      data.add(nearbyProfiles, profile)
      const isHidden = data.find(nearbyReviews, { uid: member.uid })?.isHidden
      data.remove(nearbyReviews, { uid: member.uid })
      data.add(nearbyReviews, { uid: member.uid, isHidden })
      return success('保存成功')
    }
    return profilePage(call, member)
  },
}
