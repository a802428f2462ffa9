/*
 * Serves the short video player: its channels, the videos to play and what members do with them.
 * Praising, collecting and sharing look the video up with `videoOf`, while hiding and removing it
 * go through `ownVideoOf`. A tag belongs to a collected video, but it can also be remembered for
 * the author and is then given to the next video of theirs that the member collects.
 */
import type { VideoChannel, VideoChannelSet } from '../../src/page-player/player.dto'
import { prepareMessage } from '../chat/messages'
import { findMember } from '../data/members'
import { togglePraise } from '../data/praises'
import { authorTags, PRIVATE_STATUS, shortVideos, videoMarks } from '../data/shortVideos'
import { follow } from '../members/relations'
import { removeShortVideo } from '../moments/deletion'
import { isMarked, ownVideoOf, videoCard, videoOf } from '../moments/shortVideos'
import { markVideo, rankedVideos, unseenVideos } from '../moments/videoChannels'
import type { Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

const MAX_TAG_LENGTH = 300

/**
 * Fills in the fields that all channels share. Channels start inactive, so the one to be selected
 * must override `active`, as the first entry below does.
 */
const channel = (id: number, name: string, type: string, url: string): VideoChannel =>
  ({ id, name, cid: 'mvideo', type, extra: '', platform: '', url, status: 1, active: 0 })

const navs: VideoChannel[] = [
  { ...channel(67, '推荐', 'system', 'mvideo:hots'), active: 1 },
  channel(68, '关注', 'system', 'mvideo:follows'),
  channel(69, '好友', 'system', 'mvideo:friends'),
  channel(70, '广场', 'link', 'album/index'),
]

export const routes: Routes = {
  'mvideo/navs': (): VideoChannelSet => ({ appPush: { state: 0, url: '' }, curKey: 0, navs }),

  'mvideo/preview': call => success('', { data: { playList: whole(call.params.rank) ? rankedVideos(call) : unseenVideos(call) } }),

  'mvideo/love'(call) {
    const { uid } = signedIn(call)
    // Each call flips the praise, and the returned state tells the app which way it went.
    const isLoved = togglePraise(call.data, 'mvideo', videoOf(call, call.params.vid).id, uid)
    return success('', { data: { action: isLoved ? 'love' : 'cancel' } })
  },

  'mvideo/collect'(call) {
    const { uid } = signedIn(call)
    const { id: vid, uid: author } = videoOf(call, call.params.vid)
    // Collecting is a toggle as well. Removing the mark also drops the tag stored on it, but a tag
    // remembered for the author stays.
    if (isMarked(call, vid, 'collected')) {
      call.data.remove(videoMarks, { vid, uid, kind: 'collected' })
      return success('', { data: { action: 'cancel', author, tag: '' } })
    }
    // Empty unless the member has saved a tag for this author with `autoTag`.
    const tag = call.data.find(authorTags, { uid, author })?.tag ?? ''
    markVideo(call, vid, 'collected', tag)
    return success('', { data: { action: 'collect', author, tag } })
  },

  'mvideo/tag'(call) {
    const { uid } = signedIn(call)
    const { data, params } = call
    const { id: vid, uid: author } = videoOf(call, params.vid)
    const tag = text(params.tag).slice(0, MAX_TAG_LENGTH)
    // The change doubles as the test for a collected video: without a matching mark nothing is
    // changed and the call is refused. An empty tag stops before that, and the message tells the
    // two cases apart.
    if (!tag || !data.change(videoMarks, { vid, uid, kind: 'collected' }, { tag }))
      throw new Refusal(tag ? '请先收藏该视频' : '请输入标签')
    // Remembers the tag for later videos of this author. There is one row per member and author,
    // so a new tag replaces the old one, while videos collected earlier keep theirs.
    if (whole(params.autoTag))
      data.db.insert(authorTags).values({ uid, author, tag }).onConflictDoUpdate({ target: [authorTags.uid, authorTags.author], set: { tag } }).run()
    return success('标签已保存')
  },

  /** Prepares a message that the member then sends to conversations of their choice. */
  'mvideo/share'(call) {
    const me = signedIn(call)
    const { id: vid } = videoOf(call, call.params.vid)
    // The video is marked as shared as soon as the message is prepared, whether or not it is sent
    // later.
    markVideo(call, vid, 'shared')
    const { id } = prepareMessage(call.data, me, videoCard(call, me, vid))
    return success('', { data: { message: { id } } })
  },

  'mvideo/disable'(call) {
    // Only the status changes, so the video's row stays, unlike with `mvideo/remove`.
    call.data.change(shortVideos, { id: ownVideoOf(call).id }, { status: PRIVATE_STATUS })
    return success('已设为私密')
  },

  'mvideo/remove'(call) {
    removeShortVideo(call.data, ownVideoOf(call))
    return success('已删除')
  },

  'mvideo/follow'(call) {
    const me = signedIn(call)
    const author = findMember(call.data, whole(call.params.uid))
    if (!author)
      throw new Refusal('用户不存在')
    // The request states the direction, so repeating it asks for the same state instead of
    // flipping it. Without `unfollow` the member follows.
    const on = !whole(call.params.unfollow)
    follow(call.data, me, author, on)
    return success(on ? '关注成功' : '已取消关注')
  },
}
