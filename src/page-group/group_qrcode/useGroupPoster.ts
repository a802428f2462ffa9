/*
 * Draws the card on a canvas of 600 by 850 and hands the finished file to savePicture. The group's
 * picture, or a grid of nine member avatars in its place, goes on top, followed by the name, the
 * QR code and the hints. The mask and `drawing` cover the drawing but not the saving.
 */
import { ref } from 'vue'
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import { loadPicture } from '@/platform/pictures'
import { createPoster } from '@/platform/poster'
import { savePicture } from '@/utils/media/savePicture'
import type { GroupCard } from './useGroupCard'

const DEFAULT_AVATAR = '/static/default.png'

/** texts with their y position */
const lines = [
  ['请使用微信/OrvaneAPP扫码进群', 730],
  ['温馨提示:若长按识别无法打开，请尝试先', 780],
  ['『保存』二维码到相册，再使用『扫一扫--扫相册』', 830],
] as const

/**
 * A failed load gives undefined, so one broken picture doesn't make the Promise.all around it
 * reject.
 */
const pictureOf = (address: string) => address ? loadPicture(address).catch(() => undefined) : undefined

/** Draws the card as a picture and saves it to the phone's album. */
export function useGroupPoster({ data, nineMembers }: GroupCard) {
  const drawing = ref(false)

  async function draw(pic: string, name: string, qrcode: string): Promise<Blob> {
    const poster = createPoster(600, 850)
    // The spare avatar has no such catch: if it can't be loaded, the drawing ends in the error
    // toast.
    const [own, code, spare] = await Promise.all([pictureOf(pic), pictureOf(qrcode), loadPicture(DEFAULT_AVATAR)])
    if (own) {
      poster.picture(own, { x: 240, y: 60, width: 120, height: 120 }, 12)
    }
    else {
      poster.context.fillStyle = '#eeeeee'
      poster.context.fillRect(235, 55, 130, 130)
      const avatars = await Promise.all(nineMembers.value.map(pictureOf))
      // The cells are 40 apart and 38 wide, which leaves a gap of 2. Index 5 is in column 2 of row
      // 1, at x 320 and y 100.
      avatars.forEach((avatar, index) => poster.picture(avatar ?? spare, { x: 240 + 40 * (index % 3), y: 60 + 40 * Math.floor(index / 3), width: 38, height: 38 }))
    }
    poster.text(`群聊：${name || '未命名群聊'}`, { x: 300, y: 240, align: 'center', color: '#000000', maxWidth: 540 })
    if (code)
      poster.picture(code, { x: 100, y: 280, width: 400, height: 400 })
    for (const [line, y] of lines)
      poster.text(line, { x: 300, y, align: 'center', size: 24, color: '#333333' })
    return poster.file()
  }

  async function savePoster() {
    if (!data.value || drawing.value)
      return
    const { group: { pic, name }, qrcode } = data.value
    drawing.value = true
    const release = holdMask('生成中...')
    // The error becomes undefined, so the mask and `drawing` are reset after a failure too.
    const poster = await draw(pic, name, qrcode).catch((error) => {
      console.error('Drawing the group poster failed:', error)
      return undefined
    })
    release()
    drawing.value = false
    if (poster)
      await savePicture(poster, `${name || '群二维码'}.png`)
    else
      core.toast('图片处理失败')
  }

  return { drawing, savePoster }
}
