/*
 * Keeps the face sets of the signed-in member in one shallow ref and in a cache under a key with
 * the member's uid. Creating it starts `faceInit`, which asks the server only if neither memory
 * nor the cache has sets. Uploading and deleting a sticker build a new object for `save`, because
 * a shallow ref doesn't notice changes inside the old one.
 */
import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { chooseImages } from '@/platform/media'
import { compressPicture } from '@/platform/pictures'
import { kinds } from '@/shared/chat'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { Conversation } from '../conversation/useConversation'
import type { FaceSets, MyFace } from './faces.dto'

/**
 * `matchAll` throws for a pattern without the `g` flag. `[^>]*` keeps a match within a single tag.
 */
const face = /<img[^>]*\blayim-chat-face\b[^>]*>/g

/** The emojis, animated faces and the member's own stickers. */
export function useFaces({ chat, editor, setMessage, postchat, takeQuote }: Conversation) {
  const sets = shallowRef<FaceSets>()
  const failed = ref(false)
  const key = `_zud_velmora_face_${core.userinfo.uid}`

  function save(faces: FaceSets) {
    sets.value = faces
    void core.cacheset(key, faces)
  }

  async function faceInit() {
    failed.value = false
    // A cached copy ends the search here, so it is shown without asking the server whether it is
    // still current.
    sets.value ??= core.cachereadsync<FaceSets>(key) ?? undefined
    if (!sets.value)
      await load()
  }

  async function load() {
    const reply = await core.get<FaceSets>('face.getface', {}, { quiet: true }).catch(() => undefined)
    if (reply && !core.isServerReply(reply))
      return save(reply)
    // A failed reload leaves the earlier sets usable, so it counts as a failure only when there is
    // nothing to show.
    failed.value = !sets.value
    // The chat works without emojis, so it isn't closed.
    if (reply)
      core.report(reply)
  }

  /** Deletes the last emoji of the text. */
  function facecancel() {
    const html = chat.postdata.message
    // Text behind the emoji stays: `a<img>b<img>c` becomes `a<img>bc`.
    const last = [...html.matchAll(face)].at(-1)
    if (last)
      setMessage(html.slice(0, last.index) + html.slice(last.index + last[0].length))
  }

  const sendSuperface = (name: string) => postchat({ message: `[superface_${name}]`, highmode: kinds.text, ...takeQuote() })
  const sendMyface = ({ attach, resource }: MyFace) => postchat({ message: attach, preview: resource, highmode: kinds.image, ...takeQuote() })

  async function myfaceadd() {
    const [chosen] = await chooseImages() ?? []
    if (!chosen)
      return
    const { imgcompress } = chat.data
    const file = imgcompress ? await compressPicture(chosen.file, { quality: imgcompress }) : chosen.file
    // The upload works with the file itself, and an object URL would keep the picture in memory
    // until the document is closed.
    URL.revokeObjectURL(chosen.path)
    const added = await core.upload(file, { route: 'face/upload' }).catch(() => undefined) as MyFace | undefined
    if (!added || !sets.value)
      return
    save({ ...sets.value, myface: [added, ...sets.value.myface] })
    if (sets.value.myface.length === 1)
      core.toast('长按可删除表情')
  }

  async function myfacerm({ id: fid }: MyFace) {
    if (!await core.confirm('删除后不可恢复，是否确定要删除？', '删除表情'))
      return
    // The sets are read again after the wait, so a sticker that was added meanwhile isn't lost.
    const reply = await changeOrReload(core.get<unknown>('face/delete', { fid }), load)
    if (!core.isSuccess(reply))
      core.report(reply)
    else if (sets.value)
      save({ ...sets.value, myface: sets.value.myface.filter(({ id }) => id !== fid) })
  }

  void faceInit()

  return { sets, failed, faceInit, faceTochat: (src: string) => editor.value?.insertFace(src), facecancel, sendSuperface, sendMyface, myfaceadd, myfacerm }
}
