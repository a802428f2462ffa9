/*
 * Serves moments as lists and single pages, together with the actions on them. The list routes
 * choose a title, an owner and rows, and feed gives them their common shape. Routes for one moment
 * find it with momentOf; deletion then asks mayManage, while audit and pinning call checkReviewer
 * beforehand. The status links these routes: audit sets -1, 0 or 1, setTop chooses between 1 and
 * 2, and comments are open to members above 0.
 */
import { eq } from 'drizzle-orm'
import type { MomentDetail } from '../../src/page-album/detail/momentDetail.dto'
import type { AlbumFeed } from '../../src/page-album/index/album.dto'
import { attachmentUrl, staticUrl } from '../base/addresses'
import { timelineDay } from '../base/dates'
import { nameFor } from '../chat/messages'
import { addToCollections, collections } from '../data/collections'
import type { Member } from '../data/members'
import { findMember, memberSettingsOf } from '../data/members'
import type { MomentRow } from '../data/moments'
import { moments } from '../data/moments'
import { countText, praises, togglePraise } from '../data/praises'
import { removeMoment } from '../moments/deletion'
import { circlePage, momentPage, squarePage } from '../moments/feeds'
import { checkReviewer, commentRecords, isConfidential, isReviewer, mayManage, momentOf, momentRecord, momentUrl } from '../moments/moments'
import { topics } from '../moments/posting'
import type { Call, Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

/**
 * The owner, whose cover and profile head the page, needn't be the viewer. The outer uid is the
 * viewer's, or 0 for a visitor, while member describes the owner, with 0 and empty strings if
 * there is none.
 */
function feed(call: Call, title: string, owner: Member | undefined, rows: MomentRow[]): AlbumFeed {
  const { data, member } = call
  // Both a missing owner and an empty albumbgurl lead to the static picture.
  const cover = owner && memberSettingsOf(data, owner.uid).albumbgurl
  return {
    title,
    uid: member?.uid ?? 0,
    albumbgurl: cover ? attachmentUrl(cover) : staticUrl('bg_album.jpg?v=1'),
    member: { uid: owner?.uid ?? 0, nickname: owner?.nickname ?? '', avatar: owner?.avatar ?? '', bio: owner?.bio ?? '' },
    albums: rows.map(row => ({ ...momentRecord(data, member, row), ...timelineDay(row.addtime) })),
    allowpost: member !== undefined,
    location: true,
    tags: topics,
    advsindex: 2,
  }
}

function titleOf({ data, member }: Call, owner: Member) {
  if (owner.uid === member?.uid)
    return '我的动态'
  // nameFor takes the viewer into account, so a member may read another name here than the
  // nickname shown to a visitor.
  return `${member ? nameFor(data, member, owner) : owner.nickname}的动态`
}

export const routes: Routes = {
  /** The public square, or the moments of one member. */
  album(call) {
    const { data, member, params } = call
    // A uid in the request wins over myself. signedIn runs only if there is no uid and myself is
    // 'true', so visitors can open the square and the albums of others.
    const uid = whole(params.uid) || (text(params.myself) === 'true' ? signedIn(call).uid : 0)
    // The square belongs to nobody, so the viewer's own profile heads it.
    if (!uid)
      return feed(call, '广场', member, squarePage(call).list)
    const owner = findMember(data, uid)
    if (!owner)
      throw new Refusal('用户不存在', { redirect: '' })
    return feed(call, titleOf(call, owner), owner, momentPage(call, eq(moments.uid, uid)).list)
  },

  'album/friends'(call) {
    const member = signedIn(call)
    return feed(call, '朋友圈', member, circlePage(call, member).list)
  },

  'album/detail'(call): MomentDetail {
    const { data, member, params } = call
    const moment = momentOf(call, params.aid)
    const { id, status, uid } = moment
    // The author's own visit doesn't count: from 10 views, anybody else makes it 11 and the author
    // leaves it at 10.
    const views = moment.views + Number(uid !== member?.uid)
    data.change(moments, { id }, { views })
    // Built from the row as it was read, which is why the answer sets views again after the
    // spread.
    const album = momentRecord(data, member, moment)
    // The inner ismanager concerns this moment, the outer one the reviewer's role. A member for
    // whom the moment is confidential gets the avatar as share cover instead of a picture, and
    // sharing uses the record's own url even where the page's link is emptied.
    return {
      title: '查看动态',
      album: {
        ...album,
        // Without a source the link would only open this page again.
        url: moment.source ? momentUrl(moment.source) : '',
        views,
        collected: member !== undefined && data.count(collections, { uid: member.uid, type: 'album', aid: id }) > 0,
        ismanager: mayManage(moment, member),
      },
      ismanager: isReviewer(member),
      isreport: member !== undefined && uid !== member.uid,
      comments: commentRecords(data, member, id),
      commentable: member !== undefined && status > 0,
      shareinfo: { title: `${album.nickname}的动态`, cover: member && isConfidential(moment, member) ? album.avatar : moment.pics[0] ?? moment.poster, url: album.url, desc: `来自${album.nickname}的精彩分享` },
    }
  },

  'album/praise'(call) {
    const { uid } = signedIn(call)
    const { id } = momentOf(call, call.params.aid)
    // A second request takes the praise back. The count is read after the toggle, so it includes
    // this change.
    const isPraised = togglePraise(call.data, 'album', id, uid)
    return success('', { action: isPraised ? 'praise' : 'cancel', html: countText(call.data.count(praises, { type: 'album', aid: id })) })
  },

  'album/collect'(call) {
    const { uid } = signedIn(call)
    addToCollections(call.data, uid, 'album', momentOf(call, call.params.aid).id)
    return success('收藏成功')
  },

  'album/delete'(call) {
    const moment = momentOf(call, call.params.aid)
    // Rights must be settled here, since removeMoment isn't told who is asking.
    if (!mayManage(moment, signedIn(call)))
      throw new Refusal('您无权作此操作')
    removeMoment(call.data, moment)
    return success('删除成功')
  },

  'album/audit'(call) {
    const { params, data } = call
    checkReviewer(call)
    const { id, insquare } = momentOf(call, params.aid)
    const status = whole(params.status)
    // The pinned status 2 isn't accepted here; it is set through setTop.
    if (![-1, 0, 1].includes(status))
      throw new Refusal('参数错误')
    // The request decides about the square only on approval. With -1 or 0 the stored insquare is
    // kept, so taking a moment down doesn't lose it.
    data.change(moments, { id }, { status, insquare: status === 1 ? whole(params.insquare) === 1 : insquare })
    return success(status === 1 ? '审核通过' : '已下架')
  },

  'album/setTop'(call) {
    checkReviewer(call)
    const { id, status } = momentOf(call, call.params.aid)
    // 1 is the approved status that audit also sets and 2 the pinned one, so unpinning leaves a
    // moment approved.
    const wanted = whole(call.params.status)
    if (wanted !== 1 && wanted !== 2)
      throw new Refusal('参数错误')
    if (!status)
      throw new Refusal('请先审核该动态')
    call.data.change(moments, { id }, { status: wanted })
    return success(wanted === 2 ? '已置顶' : '已取消置顶')
  },
}
