import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { type GroupFloatIcon, normalizeFloatIcon, webAddress } from '@/core/groups/floatIcon'
import type { GroupSettings } from '@/core/groups/record'
import { positiveInteger } from '@/core/positiveInteger'
import { onLoad } from '@/platform/pages'
import { pictureSize } from '@/platform/pictures'
import { pickPicture } from '@/utils/pickPicture'
import { useBusy } from '@/utils/useBusy'
import { isGroup, loadGroup, readGroup, saveGroup } from '../groupSettings'

const LARGEST_SIDE = 512

/** The icon over the group's chat, which is one part of the group's record. */
export function useFloatIcon() {
  const gid = ref(0)
  const postdata = shallowRef<GroupSettings>()
  const icon = ref(normalizeFloatIcon(undefined))
  const failed = ref(false)
  const { busy: creating, alone } = useBusy()

  onLoad((query) => {
    gid.value = positiveInteger(query.gid)
    if (gid.value)
      void load()
    else
      core.toast('参数错误', 'back')
  })

  async function load() {
    failed.value = false
    try {
      const reply = await loadGroup(gid.value)
      if (core.isServerReply(reply)) {
        core.report(reply, true)
        return
      }
      if (!isGroup(reply) || !positiveInteger(reply.group.id)) {
        core.toast('无权查看或群组不存在', 'back')
        return
      }
      postdata.value = readGroup(reply.group)
      icon.value = postdata.value.float_icon
    }
    catch (error) {
      failed.value = true
      throw error
    }
  }

  const change = (changes: Partial<GroupFloatIcon>) => icon.value = { ...icon.value, ...changes }

  async function isUsable(file: File) {
    const { width, height } = await pictureSize(file).catch(() => ({ width: 0, height: 0 }))
    if (!width)
      core.toast('无法打开该图片，请换一张')
    else if (Math.max(width, height) > LARGEST_SIDE)
      core.toast('建议图标边长不超过 512 像素')
    return width > 0
  }

  async function choosePicture() {
    const picture = await pickPicture('group', isUsable)
    if (picture)
      change({ icon: picture.path, icon_url: picture.url })
  }

  const save = () => alone(async () => {
    if (!postdata.value)
      return
    const { enabled, type, link, weburl } = icon.value
    // What the page doesn't show can't be mended there.
    const address = enabled ? type === 'link' ? link : weburl : ''
    if (address && !webAddress(address)) {
      core.toast('链接须为网页地址，以 https:// 开头')
      return
    }
    const reply = await saveGroup(gid.value, { ...postdata.value, float_icon: normalizeFloatIcon(icon.value) })
    if (core.isSuccess(reply))
      core.toast(String(reply.message ?? ''), reply.redirect)
    else
      core.report(reply)
  })

  return { postdata, icon, failed, creating, load, change, choosePicture, save }
}
