import { core } from '@/core'
import { postOnce } from '@/utils/requests/postOnce'
import type { Moment } from './moment.dto'

/** Publishes a moment of the member once, even if the reply gets lost. */
export function postMoment(moment: { data: object, position: object, thumbs: string[] }) {
  const list = async () => (await core.get<{ albums: Moment[] }>('album', { page: 1, uid: core.userinfo.uid, myself: true }, { quiet: true })).albums
  return postOnce('album/post', { savealbum: 'true', ...moment }, { list, answer: () => ({ type: 'success', message: '发表成功', redirect: '' }) })
}
