/*
 * Loads the board with the daily limits and drives two actions, throwing the written note and
 * picking a bottle. Both require a sign-in, check the daily limit and go through the same
 * `runExclusive`. After a success they raise the counter on the board, so `left` follows without a
 * reload. `opened` names the sheet on display: 'reng' for writing a note, 'fish' for the bottle in
 * `picked`. The position from `locate` is kept in `note`, from where both requests take it.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { currentPosition } from '@/platform/location'
import { onLoad, onShow, usePage } from '@/platform/pages'
import { showModal } from '@/platform/ui'
import { postOnce } from '@/utils/requests/postOnce'
import { sameAsNow } from '@/utils/sameAsNow'
import { requireSignIn } from '@/utils/signIn/requireSignIn'
import { takeSaved } from '@/utils/takeSaved'
import type { BottlePage, DriftBottleBoard, PickedBottle, ThrownBottle } from '../driftbottle.dto'

/** The rest of a daily limit. */
export const remaining = (limit: number, used: number) => limit > 0 ? Math.max(0, limit - used) : '不限'

const thrownBottles = async () => (await core.post<BottlePage<ThrownBottle>>('driftbottle/index.myPlp', { page: 1, limit: 10, isMember: 1 }, { quiet: true })).list

/**
 * A limit of 0 means no limit, so it can't be used up. With a limit of 3, the third use makes this
 * true.
 */
const isUsedUp = (limit: number, used: number) => limit > 0 && used >= limit

/** The state of the page where members throw bottles into the sea and pick those of others. */
export function useSea() {
  const { show = '' } = usePage().page.query
  const { data: board, failed, load } = usePageData<DriftBottleBoard>(() => core.get('driftbottle', { advs: 1 }))
  // The `show` parameter of the page address chooses the sheet that is open at the start.
  const opened = ref(show)
  const picked = shallowRef<PickedBottle>()
  const note = reactive({ longitude: '' as number | '', latitude: '' as number | '', msg: '', gender: 0, hits: '', islimit: 0, outtime: 0 })
  /** A closed advert of the page stays closed, those of the sheets appear again each time. */
  const adverts = reactive({ page: true, throwing: true, picked: true })
  const { busy, runExclusive } = useBusy()

  const left = computed(() => board.value && {
    throws: remaining(board.value.sendnum, board.value.sendnummy),
    picks: remaining(board.value.getnum, board.value.getnummy),
  })

  function mayThrow(): boolean {
    // Without a board both numbers are 0, which counts as no limit, so a throw isn't held back
    // here.
    const { sendnum = 0, sendnummy = 0 } = board.value ?? {}
    if (isUsedUp(sendnum, sendnummy))
      core.toast(`每日最多投入${sendnum}个漂流瓶`)
    return !isUsedUp(sendnum, sendnummy)
  }

  function startThrowing() {
    if (!requireSignIn() || !mayThrow())
      return
    adverts.throwing = true
    opened.value = 'reng'
  }

  // Puts a changed copy in place of the board. With `sendnum` 3 and `sendnummy` 1, the counter
  // becomes 2 and `left.throws` falls from 2 to 1. Without a board nothing changes.
  const count = (name: 'sendnummy' | 'getnummy') => board.value = board.value && { ...board.value, [name]: board.value[name] + 1 }

  /** `pics` are the paths of the uploaded pictures; undefined while an upload is running. */
  function throwBottle(pics: string[] | undefined, emptyPictures: () => void) {
    if (!requireSignIn())
      return
    if (!note.msg.trim())
      return core.toast('请输入纸条内容')
    if (!pics)
      return core.toast('还有图片没有上传，请稍候或重试')
    if (!mayThrow())
      return
    return runExclusive(async () => {
      const sent = { ...note }
      // Taken before the request, so that a sheet or note changed during the wait isn't closed by
      // the late reply.
      const isUntouched = sameAsNow(() => [opened.value, note.msg, note.gender, note.hits, note.islimit])
      const reply = await postOnce('driftbottle/index.post', { ...note, pics: pics.join(',') }, { list: thrownBottles, answer: () => ({ type: 'success', message: '漂流瓶已投入大海' }) })
      if (core.isSuccess(reply)) {
        count('sendnummy')
        if (isUntouched())
          opened.value = ''
        takeSaved(note, sent, { msg: '' })
        emptyPictures()
      }
      core.report(reply)
    })
  }

  function pick() {
    if (!requireSignIn())
      return
    const { getnum = 0, getnummy = 0 } = board.value ?? {}
    if (isUsedUp(getnum, getnummy))
      return core.toast(`每日最多捕捞${getnum}次`)
    return runExclusive(async () => {
      const { longitude, latitude } = note
      const bottle = await core.ask<PickedBottle>('driftbottle/index.fish', { longitude, latitude }, { method: 'POST', mask: true, stay: true })
      if (!bottle)
        return
      count('getnummy')
      adverts.picked = true
      // The bottle is set before the sheet opens, so the sheet doesn't appear with the previous
      // one.
      picked.value = bottle
      opened.value = 'fish'
    })
  }

  async function closeAdvert(name: keyof typeof adverts) {
    const isOnOffer = (board.value?.upgradevip ?? 0) > 0
    const upgrades = isOnOffer && (await showModal({ title: '关闭广告', content: '升级会员可免广告', confirmText: '升级' })).confirmed
    // The advert goes away whatever the answer to the offer was, but not before the dialog has
    // been answered.
    adverts[name] = false
    if (upgrades && requireSignIn())
      core.navito('member/vip')
  }

  async function locate() {
    // A failed or refused positioning is ignored, and the coordinates in `note` stay as they were.
    const place = await currentPosition('wgs84').catch(() => undefined)
    if (place)
      Object.assign(note, { longitude: place.lng, latitude: place.lat })
  }

  onLoad(locate)
  onShow(() => load())

  return { board, failed, load, opened, picked, note, adverts, left, busy, startThrowing, throwBottle, pick, closeAdvert }
}
