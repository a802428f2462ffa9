/*
 * Fetches the member's poster and keeps it with its share data, so that it can be remade, saved or
 * shared. `load` sorts the reply into no answer, a stated reason, a server message or a poster,
 * and `show` takes over the last of these. `loaded` remembers that there has been an answer, which
 * keeps later failures from setting `failed`. After sharing, `closeshare` reports the result if
 * the poster's `force` asks for it.
 */
import { ref, shallowRef } from 'vue'
import type { ShareResult } from '@/components/sheets/share/useShare'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { safePeerLink } from '@/core/peerLink'
import { leadsAway } from '@/core/replies'
import type { ServerReply } from '@/core/reply.dto'
import { decoded } from '@/platform/decoded'
import { onLoad, usePage } from '@/platform/pages'
import { siteConfig } from '@/siteConfig'
import { savePicture } from '@/utils/media/savePicture'
import type { PromotionPoster } from '../distribution/distribution.dto'
import { normalizePosterUrl } from './posterUrl'

/** value of `force` when shares are reported to the server */
const REPORTED = 2

const reasons: Record<string, string> = {
  poster_missing: '管理员未配置推广海报底图，请联系运营',
  poster_slot_invalid: '推广海报槽位未设置，请联系运营',
  wxapp_credential_missing: '站点小程序参数未配置，请联系管理员',
  scene_oversized: '推广参数过长，请联系开发处理',
  wxa_token_failed: '小程序授权失败，请检查小程序配置',
  wxa_qrcode_failed: '小程序码生成失败，请稍后重试',
}

/** The poster with which a member invites others: create, save and share it. */
export function usePromotionPoster() {
  const page = usePage()
  const poster = shallowRef<PromotionPoster>({ title: '我的推广码', qrcode: '', inviteurl: '', force: 0 })
  const loaded = ref(false)
  const failed = ref(false)
  const shareinfo = shallowRef(core.initshare('', ''))
  const showshare = ref(false)
  const { busy, runExclusive } = useBusy()
  // Read once from the query and filtered by `safePeerLink`; `closeshare` leads there after a
  // reported success.
  const redirecturl = safePeerLink(decoded(page.page.query.rd ?? ''))

  async function load(op?: 'remake') {
    failed.value = false
    const reply = await core.get<PromotionPoster | ServerReply>('commission/qrcode', op && { op }).catch(() => undefined)
    // A failed remake leaves the poster on show: `failed` is set only if nothing was loaded
    // before.
    failed.value = !reply && !loaded.value
    if (!reply)
      return
    const { reason } = reply as PromotionPoster
    // Checked before the general server reply, so that a known reason gets its own text. An
    // unknown one shows the server's message or, if that is empty, a general failure text. The
    // request counts as answered, so `loaded` becomes true.
    if (reason) {
      loaded.value = true
      core.toast(reasons[reason] ?? (String(reply.message || '') || '操作失败'))
      return
    }
    if (core.isServerReply(reply)) {
      // A reply that leads the member away isn't marked as a failure of this page.
      failed.value = !loaded.value && !leadsAway(reply, true)
      core.report(reply, true)
      return
    }
    show(reply as PromotionPoster)
  }

  function show(reply: PromotionPoster) {
    loaded.value = true
    // `||` also passes over an empty `siteroot`, so the configured one is used then. The stored
    // `qrcode` is the normalized URL, which `save` relies on.
    poster.value = { ...reply, qrcode: normalizePosterUrl(reply.qrcode, core.system.siteroot || siteConfig.siteroot) }
    page.setTitle(reply.title)
    if (reply.shareinfo) {
      const { title, url, cover, desc } = reply.shareinfo
      shareinfo.value = core.initshare(title, url, cover, desc)
    }
  }

  const remake = () => runExclusive(() => load('remake'))

  async function save() {
    if (!poster.value.qrcode)
      return core.toast('暂无图片')
    await savePicture(poster.value.qrcode, `${poster.value.title}.png`, { done: '保存成功！' })
  }

  // Closes the sheet whatever the result. A failed share is announced but not posted; other
  // results are posted, and the follow-up message waits for the server's success. A success
  // without `redirecturl` ends silently.
  async function closeshare(result: ShareResult) {
    showshare.value = false
    if (poster.value.force !== REPORTED)
      return
    if (result === 'fail')
      return core.toast('分享失败，请重试')
    const reply = await core.post<ServerReply>('commission/qrcode', { shareres: result })
    if (!core.isSuccess(reply))
      return
    if (result === 'success' && redirecturl)
      core.toast('分享成功！', redirecturl, 'success')
    else if (result === 'copy')
      core.toast('请将复制的链接分享给好友')
  }

  onLoad(() => load())
  return { poster, loaded, failed, load, busy, remake, save, shareinfo, showshare, closeshare }
}
