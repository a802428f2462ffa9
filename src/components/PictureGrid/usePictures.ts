/*
 * Keeps a list of pictures and uploads them, at most two at a time. Adding, retrying, removing and
 * the end of an upload all call sendNext, which starts waiting pictures in the free places. The
 * list is replaced when its members change, while an added picture is reactive itself, so its
 * state and percent change in place. The files map holds the blob and abort controller of each
 * added picture until it is removed or the scope ends.
 */
import { computed, onScopeDispose, shallowReactive, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { UploadOptions, UploadResult } from '@/core/uploads'
import { chooseImages } from '@/platform/media'

type Upload = (file: Blob, options: UploadOptions) => Promise<UploadResult>

export interface Picture {
  readonly id: number
  /** what the member sees: the phone's own copy until the page is left */
  readonly shown: string
  state: 'waiting' | 'sending' | 'done' | 'failed'
  percent: number
  /** where the server keeps it */
  stored?: UploadResult
}

interface PicturesOptions {
  most?: number
  upload?: Upload
}

const AT_ONCE = 2
let lastId = 0

/** Pictures that go to the server as soon as they are chosen. They stay in the order in which they were added. */
export function usePictures({ most = 9, upload = core.upload }: PicturesOptions = {}) {
  const pictures = shallowRef<Picture[]>([])
  const files = new Map<number, { file: Blob, call: AbortController }>()
  const room = computed(() => most - pictures.value.length)
  /** What the server keeps; undefined until every picture has arrived. */
  const stored = computed(() => {
    // Pictures without a result drop out here, so the lengths differ until all have one. An empty
    // list gives an empty array, not undefined.
    const all = pictures.value.flatMap(picture => picture.stored ?? [])
    return all.length === pictures.value.length ? all : undefined
  })

  function add(chosen: { path: string, file: Blob }[]) {
    const added = chosen.slice(0, room.value).map(({ path, file }): Picture => {
      const id = ++lastId
      files.set(id, { file, call: new AbortController() })
      return shallowReactive<Picture>({ id, shown: path, state: 'waiting', percent: 0 })
    })
    pictures.value = [...pictures.value, ...added]
    sendNext()
  }

  function sendNext() {
    const waiting = pictures.value.filter(({ state }) => state === 'waiting')
    const sending = pictures.value.filter(({ state }) => state === 'sending')
    // With one sending and three waiting, one more starts. send sets the state before its first
    // await, so the next call already counts it.
    waiting.slice(0, Math.max(0, AT_ONCE - sending.length)).forEach(send)
  }

  async function send(picture: Picture) {
    const { file, call } = files.get(picture.id)!
    picture.state = 'sending'
    picture.percent = 0
    try {
      picture.stored = await upload(file, { mask: false, signal: call.signal, onProgress: percent => picture.percent = percent })
      picture.state = 'done'
    }
    catch (error) {
      picture.state = 'failed'
      if (!(error instanceof CallFailed))
        console.error('A picture was not sent:', error)
    }
    // Runs after a failure too, so one failed picture doesn't hold up those that wait.
    sendNext()
  }

  /** Shows what the server keeps already. */
  function start(known: UploadResult[]) {
    // These get no entry in files, so forget leaves their server addresses alone.
    pictures.value = known.map(stored => ({ id: ++lastId, shown: stored.url, state: 'done', percent: 100, stored }))
  }

  async function choose() {
    const chosen = await chooseImages({ count: room.value })
    if (chosen)
      add(chosen)
  }

  function retry(id: number) {
    const picture = pictures.value.find(picture => picture.id === id)
    // Also returns for an unknown id. A failed picture still has its blob and an unaborted
    // controller in files.
    if (picture?.state !== 'failed')
      return
    picture.state = 'waiting'
    sendNext()
  }

  function forget({ id, shown }: Picture) {
    if (!files.has(id))
      return
    files.get(id)?.call.abort()
    files.delete(id)
    URL.revokeObjectURL(shown)
  }

  function remove(id: number) {
    pictures.value.filter(picture => picture.id === id).forEach(forget)
    pictures.value = pictures.value.filter(picture => picture.id !== id)
    // A picture removed while sending no longer counts, so its place is free at once.
    sendNext()
  }

  onScopeDispose(() => pictures.value.forEach(forget))

  return { pictures, room, stored, start, add, choose, retry, remove }
}

export type Pictures = ReturnType<typeof usePictures>
