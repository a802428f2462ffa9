/*
 * Loads a group's settings, lets the member edit the floating icon among them, and saves the
 * settings as a whole. The icon is held apart from the other settings: load splits it off, change
 * and the picture picker edit it, and save puts it back over the loaded copy. The same unsaved
 * tracker supplies the busy state and learns of each load and successful save.
 */
import { ref, shallowRef } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { GroupSettings, GroupSettingsReply } from '@/core/groups/groups.dto'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { pictureSize } from '@/platform/pictures'
import { type GroupFloatIcon, normalizeFloatIcon, webAddress } from '@/shared/groups/floatIcon'
import { positiveInteger } from '@/shared/positiveInteger'
import { pickPicture } from '@/utils/media/pickPicture'
import { isGroup, loadGroup, readGroup, saveGroup } from '../groupSettings'

/** px */
const MAX_SIDE = 512

/** Edits the floating icon of the group's chat. It is stored in the group's settings. */
export function useFloatIcon() {
  const gid = ref(0)
  const postdata = shallowRef<GroupSettings>()
  const icon = ref(normalizeFloatIcon(undefined))
  const unsaved = useUnsaved(() => icon.value)
  const { busy: creating, runExclusive } = unsaved

  onLoad((query) => {
    gid.value = positiveInteger(query.gid)
    if (gid.value)
      void load()
    else
      core.toast('参数错误', 'back')
  })

  const { failed, load: read } = usePageData(async (): Promise<Pick<GroupSettingsReply, 'group'> | ServerReply> => {
    const reply = await loadGroup(gid.value)
    if (core.isServerReply(reply))
      return reply
    // Settings that don't pass the check for this group are turned into an error reply, so load
    // stops before it fills the form.
    return isGroup(reply, gid.value) ? { group: reply.group } : { message: '无权查看或群组不存在', type: 'error', redirect: 'back' }
  })

  async function load() {
    const reply = await read()
    if (!reply)
      return
    postdata.value = readGroup(reply.group)
    icon.value = postdata.value.float_icon
    // Must follow the assignment of the icon, or the values just loaded would count as the
    // member's edits.
    unsaved.markSaved()
  }

  // Replaces the icon with a merged copy, so a change of one field keeps the others.
  const change = (changes: Partial<GroupFloatIcon>) => icon.value = { ...icon.value, ...changes }

  async function isUsable(file: File) {
    // A picture that can't be decoded is treated as 0 by 0, which the width check below refuses.
    const { width, height } = await pictureSize(file).catch(() => ({ width: 0, height: 0 }))
    if (!width)
      core.toast('无法打开该图片，请换一张')
    else if (Math.max(width, height) > MAX_SIDE)
      core.toast('建议图标边长不超过 512 像素')
    // The size limit is only advice: a picture of 800 by 600 brings up the toast but is still
    // accepted, since its width is above 0.
    return width > 0
  }

  async function choosePicture() {
    const picture = await pickPicture('group', isUsable)
    if (picture)
      change({ icon: picture.path, icon_url: picture.url })
  }

  const save = () => runExclusive(async () => {
    if (!postdata.value)
      return
    const { enabled, type, link, weburl } = icon.value
    // Hidden fields aren't checked, because the member couldn't correct them.
    const address = enabled ? type === 'link' ? link : weburl : ''
    // An empty address passes, so an icon can be saved without a link.
    if (address && !webAddress(address)) {
      core.toast('链接须为网页地址，以 https:// 开头')
      return
    }
    // Taken before the request, so that markSaved refers to what was sent and not to edits made
    // while waiting.
    const sent = unsaved.written()
    // The loaded settings go along unchanged, and float_icon comes last so that the edited icon
    // replaces the loaded one.
    const reply = await saveGroup(gid.value, { ...postdata.value, float_icon: normalizeFloatIcon(icon.value) })
    if (core.isSuccess(reply))
      unsaved.markSaved(sent)
    core.report(reply)
  })

  return { postdata, icon, failed, creating, load, change, choosePicture, save }
}
