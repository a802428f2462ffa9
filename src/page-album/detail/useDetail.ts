/*
 * Loads one moment by the id in the page's query and offers the actions on it. `load` wraps the
 * reader made from `ask` and announces the loaded album; `aid` is set once in onLoad and used by
 * the requests and events. Actions check sign-in or rights first, ask for confirmation where
 * content is published, taken down or deleted, then send the request. Results reach `detail`
 * through `change`, directly or by way of the MomentChanged event.
 */
import { ref } from 'vue'
import { mayForward, praiseMoment } from '@/components/moments/moment/actions'
import { announceMoment } from '@/components/moments/moment/changes'
import type { Moment } from '@/components/moments/moment/moment.dto'
import { normalizePics } from '@/components/moments/moment/pictures'
import { shareCardOf, shareInfoOf } from '@/components/moments/moment/shareInfo'
import { useFinish } from '@/composables/useFinish'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { decoded } from '@/platform/decoded'
import { emit, useEvent } from '@/platform/events'
import { onLoad } from '@/platform/pages'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { toInteger } from '@/shared/values'
import { shareIntoChat } from '@/utils/chat/shareIntoChat'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { requireSignIn } from '@/utils/signIn/requireSignIn'
import type { MomentDetail } from './momentDetail.dto'

/** Loads a moment and runs its actions. */
export function useDetail() {
  const { data: detail, failed, load: read } = usePageData(ask)
  /** id of the comment to highlight, 0 for none */
  const commentId = ref(0)
  const finish = useFinish()
  let aid = 0

  onLoad((query) => {
    // An explicit aid wins. Without one, the id is taken from the parameters of the link in `q`,
    // which has to be decoded first.
    aid = toInteger(query.aid ?? core.urlParams(decoded(query.q ?? ''), 'aid'))
    commentId.value = toInteger(query.cid)
    if (aid)
      void load()
    else
      core.toast('找不到该动态', 'back')
  })

  async function ask() {
    const reply = await core.get<MomentDetail | ServerReply>('album/detail', { aid })
    // This refusal leads back to a list that may still show the moment, though its author has deleted it.
    if (core.isServerReply(reply) && reply.redirect === '')
      emit('MomentRemoved', { id: aid })
    return reply
  }

  async function load() {
    const reply = await read()
    if (reply)
      announceMoment(reply.album)
  }

  // Builds new outer and album objects, keeping the fields not named in `changes`; before the
  // first load there is nothing to merge into and the call does nothing.
  function change(changes: Partial<Moment>) {
    if (detail.value)
      detail.value = { ...detail.value, album: { ...detail.value.album, ...changes } }
  }

  // The event may concern another moment, so only changes with this page's id are merged. `audit`
  // does not call `change` itself but emits its new status under this id.
  useEvent('MomentChanged', changes => changes.id === aid && change(changes))

  const praise = () => detail.value && praiseMoment(detail.value.album)

  async function collect() {
    if (!requireSignIn('需要登录才能添加到收藏夹'))
      return
    if (detail.value?.album.collected) {
      core.toast('请勿重复收藏')
      return
    }
    const reply = await core.post<ServerReply>('album/collect', { docollect: 'true', aid })
    const isKept = reply.type === 'success'
    if (isKept)
      change({ collected: true })
    core.toast(String(reply.message ?? ''), isKept ? undefined : reply.redirect, reply.type)
  }

  /** Publishes a moment to the square (1) or among friends (0), or takes it down. */
  async function audit(status: 0 | 1, insquare: 0 | 1 = 0) {
    if (!requireSignIn(''))
      return
    if (!detail.value?.ismanager) {
      core.toast('您无权作此操作')
      return
    }
    // The question follows the loaded status, not the argument: status 0 asks about approval,
    // other values about taking down.
    const question = detail.value.album.status === 0
      ? `审核通过后将出现在${insquare ? '广场' : '朋友圈'}，是否确定要通过？`
      : '下架后将无法在广场/朋友圈显示，是否确定要下架？'
    if (!await core.confirm(question, '审核动态'))
      return
    // `insquare` is sent only when publishing. For status 0 the spread of `false` adds nothing, so
    // the body holds just `aid` and `status`.
    const reply = await changeOrReload(core.post<ServerReply>('album/audit', { aid, status, ...(status === 1 && { insquare }) }), load)
    if (core.isSuccess(reply))
      emit('MomentChanged', { id: aid, status })
    core.report(reply)
  }

  async function remove() {
    // Either flag is enough here, the album's own or the one of the whole reply, whereas `audit`
    // accepts only the latter.
    if (!detail.value?.album.ismanager && !detail.value?.ismanager) {
      core.toast('您无权作此操作')
      return
    }
    if (!await core.confirm('删除后该动态下的所有评论等数据都将被清理且不可恢复', '删除动态'))
      return
    const reply = await changeOrReload(core.get<ServerReply>('album/delete', { aid }), load)
    if (core.isSuccess(reply)) {
      emit('MomentRemoved', { id: aid })
      finish(String(reply.message ?? ''))
    }
    else
      core.report(reply)
  }

  async function forward() {
    if (!detail.value || !mayForward(detail.value.album, '请先登录后再转发'))
      return
    const { album, shareinfo } = detail.value
    const card = shareCardOf(shareInfoOf(album))
    // A content that is empty once its markup is stripped gives no usable card title, so the
    // server's share title takes over. The cover likewise falls back when the album has no
    // picture.
    const title = htmlToPlainText(album.content) ? card.title : shareinfo.title
    await shareIntoChat({ ...card, title, url: shareinfo.url, cover: normalizePics(album.pics)[0] ?? shareinfo.cover }, { spct: '[动态]' })
  }

  return { detail, failed, commentId, load, praise, collect, audit, remove, forward }
}
