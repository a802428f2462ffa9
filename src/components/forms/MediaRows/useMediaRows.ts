import { computed, reactive, shallowReactive, shallowRef } from 'vue'
import { type Send, type Upload, useUploads } from '@/composables/useUploads'
import { core } from '@/core'
import type { Picture } from '@/core/uploads'
import { chooseFiles, chooseImages, type ChosenFile, chooseVideo } from '@/platform/media'
import { videoInfo } from '@/platform/videos'
import { uploadVideo } from '@/utils/media/uploadVideo'
import { useVoices } from './useVoices'

type MediaKind = 'text' | 'image' | 'video' | 'voice' | 'file'

/** `shown` is the phone's own copy of an uploaded picture, which needs no download and exists until the page closes. */
interface ShownPicture extends Picture {
  shown?: string
}

/** a file that is stored on the server */
export interface MediaFile extends ShownPicture {
  /** the id of a video */
  vid?: number
  name?: string
  /** of a voice, in seconds */
  duration?: number
}

export interface MediaRow<Own = object> {
  readonly id: number
  readonly kind: MediaKind
  /** empty unless `kind` is "text" */
  text: string
  file?: MediaFile
  /** the preview picture of a video */
  cover?: ShownPicture
  /** Running or failed uploads. The previous file or cover is kept until they succeed. */
  upload?: Upload
  coverUpload?: Upload
  /** the page's own data about the row */
  own: Own
  /** the content that the row was made from, see courseBody.ts */
  readonly stored?: { type: string, body: object, shown: string }
}

export type KnownRow<Own> = Pick<MediaRow<Own>, 'kind'> & Partial<Pick<MediaRow<Own>, 'text' | 'file' | 'cover' | 'own' | 'stored'>>

export interface MediaRowsOptions<Own> {
  /** tells the server what the files are for */
  resfrom: string
  most?: number
  /** initial `own` of a new row */
  own?: () => Own
  /** upload type of recorded voice messages */
  voiceType?: 'voice' | 'audio'
  /** Recordings shorter than this (ms) are discarded. */
  shortest?: number
}

let lastId = 0

async function choices(kind: MediaKind, count: number): Promise<ChosenFile[]> {
  if (kind === 'image')
    return await chooseImages({ count, compressed: true }) ?? []
  if (kind === 'file')
    return await chooseFiles({ count }) ?? []
  const video = kind === 'video' ? await chooseVideo() : undefined
  return video ? [video] : []
}

/** A frame near the start of a video; undefined if the browser can't decode it. */
async function frameOf(video: File): Promise<ChosenFile | undefined> {
  const path = URL.createObjectURL(video)
  try {
    return (await videoInfo(path)).poster
  }
  catch {
    return undefined
  }
  finally {
    URL.revokeObjectURL(path)
  }
}

/**
 * A list of texts, pictures, videos, files and voice messages. Files are uploaded at once; meanwhile their rows can be
 * moved, replaced and removed, because an upload belongs to a row and not to a position.
 */
export function useMediaRows<Own extends object = object>({
  resfrom,
  most = Infinity,
  own = () => ({}) as Own,
  voiceType = 'voice',
  shortest = 1000,
}: MediaRowsOptions<Own>) {
  type Row = MediaRow<Own>
  const fields = { resfrom }
  const rows = shallowRef<Row[]>([])
  const uploads = useUploads()
  const room = computed(() => most - rows.value.length)
  /** videos whose cover the member has chosen or removed */
  const chosenCovers = new WeakSet<Row>()

  const make = (known: KnownRow<Own>): Row =>
    shallowReactive({ id: ++lastId, text: '', ...known, own: reactive(known.own ?? own()) as Own })

  /** Replaces all rows with content that is stored on the server. */
  function start(known: KnownRow<Own>[]) {
    rows.value.forEach(forget)
    rows.value = known.map(make)
  }

  function place(row: Row, at: number) {
    const others = rows.value.filter(other => other !== row)
    rows.value = [...others.slice(0, at), row, ...others.slice(at)]
  }

  /** Adds an empty row, at the end by default. */
  function insert(kind: MediaKind, at = rows.value.length): Row {
    const row = make({ kind })
    place(row, at)
    return row
  }

  /** Lets the member choose a new file for a row. */
  async function choose(row: Row) {
    const [chosen] = await choices(row.kind, 1)
    if (!chosen || !rows.value.includes(row))
      return
    chosenCovers.delete(row)
    send(row, chosen)
  }

  /** Lets the member choose files and makes a row for each. */
  async function add(kind: MediaKind) {
    for (const chosen of await choices(kind, room.value))
      send(insert(kind), chosen)
  }

  function send(row: Row, { path, file }: ChosenFile, about: Partial<MediaFile> = {}) {
    uploads.drop(row.upload)
    let frame: ShownPicture | undefined
    const asVideo: Send = async (file, options) => {
      const poster = await frameOf(file)
      // Show the frame as a preview during the upload.
      if (poster && row.upload && !options.signal?.aborted)
        row.upload.shown = poster.path
      const sent = await uploadVideo(file, poster, { ...options, fields })
      frame = sent.frame && { ...sent.frame, shown: poster?.path }
      return sent
    }
    const type = row.kind === 'voice' ? voiceType : row.kind === 'file' ? 'file' : 'image'
    const asFile: Send = (file, options) => core.upload(file, { ...options, type, fields })

    row.upload = uploads.add({ path, file }, row.kind === 'video' ? asVideo : asFile, (stored) => {
      if (!stored)
        return
      row.file = { ...about, path: stored.path, url: stored.url, name: file.name, vid: stored.vid || undefined, ...row.kind === 'image' && { shown: path } }
      // Keep a cover that the member has chosen in the meantime.
      if (frame && !chosenCovers.has(row))
        row.cover = frame
      row.upload = undefined
    })
  }

  /** Cancels an upload; the row keeps its previous file. */
  function cancel(row: Row) {
    uploads.drop(row.upload)
    row.upload = undefined
  }

  const retry = (row: Row) => row.upload && uploads.retry(row.upload)

  async function chooseCover(row: Row) {
    const [chosen] = await choices('image', 1)
    if (!chosen || !rows.value.includes(row))
      return
    uploads.drop(row.coverUpload)
    row.coverUpload = uploads.add(chosen, (file, options) => core.upload(file, { ...options, fields }), (stored) => {
      if (stored) {
        row.cover = { path: stored.path, url: stored.url, shown: chosen.path }
        chosenCovers.add(row)
      }
      row.coverUpload = undefined
    })
  }

  function dropCover(row: Row) {
    uploads.drop(row.coverUpload)
    row.coverUpload = undefined
  }

  function removeCover(row: Row) {
    dropCover(row)
    chosenCovers.add(row)
    row.cover = undefined
  }

  function forget(row: Row) {
    cancel(row)
    dropCover(row)
  }

  function remove(row: Row) {
    forget(row)
    rows.value = rows.value.filter(other => other !== row)
  }

  /** Moves a row by a number of positions. Does nothing if that leads beyond the first or the last one. */
  function move(row: Row, by: number) {
    const from = rows.value.indexOf(row)
    const to = from + by
    if (from >= 0 && to >= 0 && to < rows.value.length)
      place(row, to)
  }

  /** The message that tells the member why the rows can't be saved yet; undefined if they can. */
  function validationError(): string | undefined {
    if (voices.recording.value)
      return '正在录音，请先停止'
    if (uploads.running.value)
      return '文件正在上传，请稍候'
    if (rows.value.some(({ upload }) => upload))
      return '有文件上传失败，请重试或删除'
  }

  const voices = useVoices<Row>({
    shortest,
    keep(voice, duration, row = insert('voice')) {
      if (rows.value.includes(row))
        send(row, voice, { duration })
    },
    giveUp: row => row.file || row.upload || remove(row),
  })

  return {
    rows,
    room,
    /** number of running uploads, covers included */
    running: uploads.running,
    start,
    insert,
    add,
    choose,
    cancel,
    retry,
    remove,
    move,
    chooseCover,
    removeCover,
    validationError,
    ...voices,
  }
}

export type MediaRows<Own extends object = object> = ReturnType<typeof useMediaRows<Own>>
