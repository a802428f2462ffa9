import { computed, reactive, ref, shallowRef, type Ref } from 'vue'
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import type { ServerReply } from '@/core/reply.dto'
import type { Picture } from '@/core/uploads'
import { emit } from '@/platform/events'
import { chooseImages } from '@/platform/media'
import { isPlayable } from '@/platform/videos'
import { playerStateKey } from '@/utils/media/shortVideos'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { MomentPostSettings, ShortVideoPostSettings } from './momentPost.dto'
import type { Place } from './usePlace'
import type { Square } from './useSquare'

interface DraftReply extends ServerReply {
  data?: ShortVideoPostSettings
}

/** The state of the form when it publishes a short video instead of a moment. */
export function useShortVideo(settings: Ref<MomentPostSettings>, square: Square, place: Place, authorizeText: Ref<string>) {
  const mStatus = ref(false)
  /** 0 until a video has been uploaded */
  const videoId = ref(0)
  /** URL of a video on another site, instead of an upload */
  const videoNet = ref('')
  const poster = shallowRef<Picture>()
  /** the cover that came with the video, in place of which the member may have chosen another */
  let ownPoster: Picture | undefined
  /** size of the first cover; later covers are cropped to the same size */
  const size = reactive({ width: 0, height: 0 })
  /** the picture to crop; empty for none */
  const chosenPoster = ref('')
  /** The site offers short videos. */
  let microVideo = false
  const post = idempotentPost()

  function offerPoster(picture?: Picture) {
    if (!poster.value || poster.value === ownPoster)
      poster.value = ownPoster = picture
  }

  /** To be called when a video is chosen. The cover of the one before doesn't fit it, even if the member has chosen that. */
  function begin() {
    if (videoId.value)
      ownPoster = poster.value
  }

  const isEmpty = computed(() => !videoNet.value && !poster.value)

  async function readFeature() {
    const known = await core.cacheread<{ microVideo?: boolean }>(playerStateKey())
    microVideo = known?.microVideo === true
    if (known && !microVideo)
      mStatus.value = false
  }

  async function initVideo(vid: number): Promise<ShortVideoPostSettings['video'] | undefined> {
    const reply = await core.get<DraftReply>('mvideo/post', { vid })
    if (reply.type !== 'success' || !reply.data) {
      core.report(reply)
      return
    }
    const { video, poster: url, videourl, title, location, square, squareLimit, summarylen, tags } = reply.data
    Object.assign(size, { width: 0, height: 0 })
    offerPoster(video.poster ? { path: video.poster, url } : undefined)
    videoNet.value = videourl
    settings.value = { ...settings.value, location, square, squareLimit, summarylen, tags, ...mStatus.value && { title } }
    return video
  }

  /** Edits a video that was published or saved as private before. False if the server refuses its record. */
  async function edit(vid: number): Promise<boolean> {
    mStatus.value = true
    videoId.value = vid
    const video = await initVideo(vid)
    if (!video)
      return false
    square.choice.summary = video.subtitle
    square.choice.tags = video.tags.split('|').filter(Boolean)
    place.place.value = video.position
    return true
  }

  /** Takes over an uploaded video, with the frame taken from it as its cover. */
  async function uploaded(vid: number, frame?: Picture) {
    videoId.value = vid
    if (frame)
      offerPoster(frame)
    if (!microVideo)
      return
    await initVideo(vid)
    if (!mStatus.value && await core.confirm('转换成短视频发布获取奖励和更多流量', '是否切换短视频')) {
      mStatus.value = true
      settings.value = { ...settings.value, title: '发布短视频' }
    }
  }

  async function doVideoCheck(address: string) {
    if (!address)
      return
    const release = holdMask('资源检测中...')
    const isGood = /^https?:\/\//i.test(address) && await isPlayable(address)
    release()
    videoNet.value = isGood ? address : ''
    core.toast(isGood ? '添加完成' : '无效的视频URL', undefined, isGood ? 'success' : undefined)
  }

  async function ChoosePoster() {
    authorizeText.value = '需要从相册选择封面图片，请授权相册权限'
    const [chosen] = await chooseImages() ?? []
    if (chosen && size.width)
      chosenPoster.value = chosen.path
    else if (chosen)
      poster.value = await core.upload(chosen.file, { fields: { resfrom: 'album' } })
  }

  function posterLoaded({ target }: Event) {
    const { naturalWidth: width, naturalHeight: height } = target as HTMLImageElement
    if (!size.width)
      Object.assign(size, { width, height })
  }

  /** What the form still lacks, as a text for the member. */
  function validationError(content: string, isUploading: boolean): string | undefined {
    if (!videoId.value && !videoNet.value && !isUploading)
      return '请先上传视频或填写视频URL'
    if (!content.trim())
      return '先说点什么吧~'
    return poster.value || isUploading ? undefined : '视频封面不能为空~'
  }

  async function save(content: string): Promise<ServerReply> {
    const { summary: subtitle, tags } = square.choice
    const vid = videoId.value
    const reply = await post<ServerReply>('mvideo/save', {
      data: { poster: poster.value?.path ?? '', summary: content, subtitle, videourl: videoNet.value },
      inSquare: square.isOn.value ? 1 : 0,
      vid,
      tags: tags.join('|'),
      position: place.position(),
    }, { isRepeatable: vid > 0 })
    if (reply.type === 'success')
      emit('VideoRefresh', { vid })
    return reply
  }

  return { mStatus, videoId, videoNet, poster, size, chosenPoster, isEmpty, readFeature, edit, begin, uploaded, doVideoCheck, ChoosePoster, posterLoaded, validationError, save }
}

export type ShortVideoDraft = ReturnType<typeof useShortVideo>
