/*
 * Joins the parts of the posting form and carries it from page load to publishing. The query
 * decides between a new moment, a new short video and the editing of a saved one; mounting then
 * loads the matching settings. Submitting validates, waits for the uploads, validates again and
 * sends either the moment or the short video. The parts share the settings and authorizeText refs,
 * and the short video also writes to the square and place it is given.
 */
import { onMounted, ref, shallowRef, watch } from 'vue'
import { postMoment } from '@/components/moments/moment/postMoment'
import { useBusy } from '@/composables/useBusy'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { onLoad, usePage } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import type { MomentPostSettings } from './momentPost.dto'
import { useCategories } from './useCategories'
import { useMedia } from './useMedia'
import { usePlace } from './usePlace'
import { useShortVideo } from './useShortVideo'
import { useSquare } from './useSquare'

/** A page of the app, with its query. `forward` may come from an external link, so nothing else is accepted. */
const pageRoute = /^[\w-]+(?:\/[\w-]+)*(?:\?.*)?$/

/**
 * Stands in until the server replies, and stays if it refuses. With location and square false,
 * neither counts as allowed in the meantime.
 */
function initialSettings(): MomentPostSettings {
  const { uid, nickname = '', avatar } = core.userinfo
  return { title: '发表动态', member: { uid, nickname, avatar }, agreement: '', location: false, square: false, summarylen: 0, tags: [] }
}

/** The form that publishes a moment or a short video. */
export function usePost() {
  const page = usePage()
  const settings = shallowRef(initialSettings())
  const content = ref('')
  /** why the phone is about to ask for a permission */
  const authorizeText = ref('')
  const place = usePlace(authorizeText)
  const square = useSquare(settings)
  const shortVideo = useShortVideo(settings, square, place, authorizeText)
  const media = useMedia(shortVideo.uploaded, authorizeText)
  // Runs when the first video is replaced or removed. It has to come before the new upload ends,
  // so that the new frame can take the place of the old cover.
  watch(() => media.video.pictures.value[0]?.id, shortVideo.begin)
  const categories = useCategories()
  const { busy: postState, runExclusive } = useBusy()
  let forward = 'album/index?friend=1'
  let vid = 0
  /** The saved video that the member edits. Until it has arrived, a save would wipe what it holds. */
  const saved = ref<'loading' | 'failed' | 'shown'>('shown')

  onLoad((query) => {
    // "album/index?friend=1" passes. An address with a scheme fails at its colon, and a leading
    // slash fails too; the default route then stays.
    if (query.forward && pageRoute.test(query.forward))
      forward = query.forward
    vid = toInteger(query.vid)
    shortVideo.mStatus.value = vid > 0 || Boolean(query.mv)
  })
  // Relies on onLoad having set vid. Editing skips initPost, because shortVideo.edit brings the
  // settings along with the saved video.
  onMounted(() => vid > 0 ? editVideo() : Promise.all([initPost(), shortVideo.readFeature()]))
  watch(() => settings.value.title, title => page.setTitle(title))

  async function editVideo() {
    saved.value = 'loading'
    // A refused record and a failed request both end as "failed"; calling editVideo again starts
    // over from "loading".
    const isShown = await shortVideo.edit(vid).catch(() => false)
    saved.value = isShown ? 'shown' : 'failed'
  }

  async function initPost() {
    const reply = await core.get<MomentPostSettings | ServerReply>('album/post')
    if (core.isServerReply(reply)) {
      core.report(reply, true)
      return
    }
    const given = reply as MomentPostSettings
    settings.value = shortVideo.mStatus.value ? { ...given, title: '发布短视频' } : given
  }

  const unsaved = useUnsaved(() => [
    content.value.trim(),
    media.isEmpty.value,
    // An existing video fills the form with saved values, which aren't unsaved work.
    vid > 0 || shortVideo.isEmpty.value,
  ])

  // While a video is uploading, its missing id and cover are tolerated. Passing false demands
  // both, which publish does once the uploads have settled.
  function validationError(isUploading = media.hasVideo.value): string | undefined {
    if (shortVideo.mStatus.value)
      return shortVideo.validationError(content.value, isUploading)
    return content.value.trim() || !media.isEmpty.value ? undefined : '先说点什么吧~'
  }

  const submitPost = () => runExclusive(async () => {
    const error = validationError()
    if (error) {
      core.toast(error)
      return
    }
    if (await media.settled())
      await publish()
    else
      core.toast('有文件没有上传成功，请重试或删除后再发表')
  })

  async function publish() {
    // The text may have been changed during the wait, and an upload may have ended without giving
    // a cover, so the first check no longer suffices.
    const error = validationError(false)
    if (error) {
      core.toast(error)
      return
    }
    // Before, the uploads still need the page.
    const reply = await unsaved.runExclusive(() => shortVideo.mStatus.value ? shortVideo.save(content.value) : saveMoment())
    if (reply?.type !== 'success') {
      core.report(reply)
      return
    }
    emit('MomentPosted')
    // A redirect in the reply takes precedence over the route from the query.
    unsaved.finish(String(reply.message ?? ''), reply.redirect || forward)
  }

  function saveMoment() {
    // With the square off, summary and tags are sent empty, although the choice still holds what
    // was entered.
    const isOn = square.isOn.value
    const { tags, summary } = square.choice
    return postMoment({
      data: {
        content: content.value,
        tags: isOn ? tags.join('|') : '',
        vid: media.vid(),
        summary: isOn ? summary : '',
        insquare: isOn ? 1 : 0,
        cid: categories.cid.value,
      },
      position: place.position(),
      thumbs: media.paths(),
    })
  }

  return { saved, editVideo, settings, content, media, shortVideo, place, square, categories, authorizeText, postState, submitPost }
}
