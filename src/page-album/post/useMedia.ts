import { computed, getCurrentScope, type Ref, ref, watch } from 'vue'
import { usePictures } from '@/components/forms/PictureGrid/usePictures'
import { core } from '@/core'
import type { Picture, UploadOptions } from '@/core/uploads'
import { chooseVideo, type ChosenFile } from '@/platform/media'
import { previewVideo, showActionSheet } from '@/platform/ui'
import { videoInfo } from '@/platform/videos'
import { uploadVideo } from '@/utils/media/uploadVideo'

const confirmRemoval = () => core.confirm('删除后不可恢复', '确定要删除？')

/**
 * Up to nine pictures or one video, uploaded while the member is still writing. `onVideo` is called with the id of an
 * uploaded video and the frame taken from it.
 */
export function useMedia(onVideo: (vid: number, frame?: Picture) => Promise<void>, authorizeText: Ref<string>) {
  let chosenVideo: ChosenFile | undefined
  let poster: ChosenFile | undefined
  /** A video has been chosen, but its upload hasn't started. */
  const preparing = ref(false)

  const pictures = usePictures({ upload: (file, options) => core.upload(file, { ...options, fields: { resfrom: 'album' } }) })
  const video = usePictures({ most: 1, upload: sendVideo })
  const hasVideo = computed(() => video.pictures.value.length > 0)
  const isEmpty = computed(() => !preparing.value && !hasVideo.value && !pictures.pictures.value.length)
  const all = computed(() => [...pictures.pictures.value, ...video.pictures.value])

  async function sendVideo(file: Blob, options: UploadOptions) {
    const sent = await uploadVideo(file, poster, options)
    // `onVideo` may ask the member a question. The upload counts as unfinished until the answer, so nothing is published before.
    await onVideo(sent.vid ?? 0, sent.frame).catch(() => {})
    return sent
  }

  async function choose() {
    const choice = await showActionSheet(['图片', '视频'])
    if (choice === 1)
      return pickVideo()
    authorizeText.value = '需要上传照片发表动态，请选择允许访问'
    if (choice === 0)
      await pictures.choose()
  }

  async function pickVideo() {
    const known = pictures.pictures.value
    if (known.length && !await core.confirm(`切换为视频将清空已选的 ${known.length} 张图片`, '确定切换为视频？'))
      return
    authorizeText.value = '需要上传视频发表动态，请选择允许访问'
    chosenVideo = await chooseVideo()
    if (!chosenVideo)
      return
    preparing.value = true
    known.forEach(({ id }) => pictures.remove(id))
    video.pictures.value.forEach(({ id }) => video.remove(id))
    const info = await videoInfo(chosenVideo.path).catch(() => undefined)
    poster = info?.poster
    video.add([{ path: poster?.path ?? '', file: chosenVideo.file }])
    preparing.value = false
  }

  const removable = (list: typeof pictures) => async (id: number) => {
    if (await confirmRemoval())
      list.remove(id)
  }

  const scope = getCurrentScope()

  /** Waits for all uploads; false when one of them has failed. It never ends if the member discards them. */
  function settled(): Promise<boolean> {
    return new Promise(resolve => scope?.run(() => {
      const isUnderWay = () => preparing.value || all.value.some(({ state }) => state === 'waiting' || state === 'sending')
      const stop = watch(isUnderWay, (isRunning) => {
        if (isRunning)
          return
        queueMicrotask(() => stop())
        resolve(all.value.every(({ state }) => state === 'done'))
      }, { immediate: true })
    }))
  }

  return {
    pictures: { ...pictures, choose, remove: removable(pictures) },
    video: { ...video, remove: removable(video), open: () => void previewVideo(chosenVideo!.path, poster?.path) },
    pickVideo,
    hasVideo,
    isEmpty,
    settled,
    paths: () => pictures.stored.value?.map(({ path }) => path) ?? [],
    vid: () => video.stored.value?.[0]?.vid ?? 0,
  }
}

export type Media = ReturnType<typeof useMedia>
