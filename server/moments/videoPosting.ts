/*
 * Prepares the form for a short video and saves what the member sends back. The video is either
 * one of the member's uploads or a link to another site, which is first registered as an upload,
 * so both have an id that the short video takes over. Saving creates the short video or changes
 * the existing one, and can also post it to the square as a moment.
 */
import type { ShortVideoPostSettings } from '../../src/page-album/post/momentPost.dto'
import { attachmentUrl } from '../base/addresses'
import { now } from '../base/dates'
import { escapeText } from '../chat/chatHtml'
import { moments } from '../data/moments'
import { PUBLIC_STATUS, shortVideos } from '../data/shortVideos'
import { uploads } from '../data/uploads'
import type { Call } from '../routing'
import { isRecord, Refusal, signedIn, text, whole } from '../routing'
import { ownPicture } from '../site/uploads'
import { ownVideo, postSettings, readPlace, readTopics, squareLimit } from './posting'

const MAX_TEXT_LENGTH = 5000
/**
 * A link over this length is refused, while a subtitle is cut to it.
 */
const MAX_LINE_LENGTH = 255

/** Registers the address of a video on another site like an upload. */
function linkedVideo(call: Call, address: string) {
  // Accepts http and https addresses in upper or lower case, without any white space.
  if (!/^https?:\/\/\S+$/i.test(address) || address.length > MAX_LINE_LENGTH)
    throw new Refusal('无效的视频URL')
  return call.data.add(uploads, { uid: signedIn(call).uid, path: address })
}

/** The data of the page that publishes an upload or edits a published video. */
export function videoDraft(call: Call): ShortVideoPostSettings {
  const { id, path, poster: frame } = ownVideo(call, call.params.vid)
  const known = call.data.find(shortVideos, { id })
  // When editing, the chosen cover takes precedence over the frame that came with the upload.
  const poster = known?.poster ?? frame
  const { location, square, squareLimit, summarylen, tags } = postSettings(call)
  // `video.poster` keeps the stored form, because publishVideo compares the cover it gets back
  // with that. The outer `poster` is the address for display.
  return {
    title: known ? '编辑短视频' : '发布短视频',
    video: { id, poster, summary: known?.summary ?? '', subtitle: known?.subtitle ?? '', tags: known?.tags ?? '', position: known?.position ?? undefined },
    poster: poster && attachmentUrl(poster),
    videourl: attachmentUrl(path),
    location,
    square,
    squareLimit,
    summarylen,
    tags,
  }
}

export function publishVideo(call: Call) {
  const { uid } = signedIn(call)
  const { data, params } = call
  // Anything that isn't an object counts as an empty form and ends in the refusal for a missing
  // text.
  const written = isRecord(params.data) ? params.data : {}
  const summary = text(written.summary)
  if (!summary || summary.length > MAX_TEXT_LENGTH)
    throw new Refusal(summary ? '内容过长' : '先说点什么吧~')

  // Without a `vid` the video comes from the link in the form.
  const upload = whole(params.vid) ? ownVideo(call, call.params.vid) : linkedVideo(call, text(written.videourl))
  const { id } = upload
  const known = data.find(shortVideos, { id })
  const cover = text(written.poster)
  if (!cover)
    throw new Refusal('视频封面不能为空~')
  // A cover that is already stored with the short video or its upload is kept as it is; a new one
  // has to go through ownPicture.
  const poster = cover === known?.poster || cover === upload.poster ? cover : ownPicture(call, cover)

  const addtime = now()
  const position = readPlace(params.position)
  const tags = readTopics(params.tags)
  // Editing sets the status too, so saving a hidden video makes it public again. The time and the
  // author are left out, so an edit keeps both and doesn't move the video to the top of the lists.
  const row = { subtitle: text(written.subtitle).slice(0, MAX_LINE_LENGTH), summary, poster, tags, position, status: PUBLIC_STATUS }
  if (known)
    data.change(shortVideos, { id }, row)
  else
    data.add(shortVideos, { ...row, id, uid, addtime })

  // A video that is already on the square isn't posted again when it is edited, and the limit is
  // checked only if a new moment is needed.
  if (whole(params.inSquare) === 1 && !data.find(moments, { uid, vid: id, insquare: true })) {
    if (!squareLimit(call))
      throw new Refusal('您可同步到广场的额度不足')
    // A moment's content is HTML, so the text must be escaped before line breaks become tags; the
    // other way round, the tags themselves would be escaped.
    data.add(moments, { uid, content: escapeText(summary).replace(/\r?\n/g, '<br>'), vid: id, poster: attachmentUrl(poster), position, tags, insquare: true, addtime })
  }
}
