/*
 * Runs `runForward` on a fake phone and checks which of its functions are called, in which order,
 * and what the member is told. `phone` installs the fake and decides which functions succeed, so
 * it has to run before the forward. The functions note their names in `calls`, and messages are
 * collected in `toasts`; the tests share both, so they are emptied before each test. The first
 * table covers the fallbacks, the later tests cancelling, progress, denied album access and a
 * failed clipboard.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { normalizeMaterialMediaItem } from '@/page-material/materialMediaRules'
import { shell } from '@/platform/shell'
import { showModal } from '@/platform/ui'
import { runForward } from './materialForward'
import type { AlbumSaveSummary } from './materialForward/album'
import type { Forwarded } from './materialForward/eligibility'

// Replaces only `showModal` and keeps the other exports real. Vitest hoists this call above the
// imports, so the album code gets the mock too.
vi.mock('@/platform/ui', async original => ({ ...await original<object>(), showModal: vi.fn() }))

const agents = { Android: 'Linux; Android 15', iOS: 'iPhone', neither: 'Windows' }

/** the called functions of the phone, in order */
let calls: string[]
let toasts: string[]
/** the functions that succeed, and the one that the member cancels; all others fail */
let succeeding: string[]
let cancelled: string

/**
 * Notes the name before the check, so refused and cancelled attempts appear in `calls` as well.
 */
async function call(way: string) {
  calls.push(way)
  if (!succeeding.includes(way))
    throw new Error(way === cancelled ? 'cancel' : 'refused')
}
/**
 * These functions resolve with `ok: false` instead of rejecting, so the error of `call` becomes a
 * `reason`: 'user_cancel' for a cancellation, otherwise an empty string.
 */
const pluginCall = (way: string) => () => call(way).then(() => ({ ok: true }), ({ message }) => ({ ok: false, reason: message === 'cancel' ? 'user_cancel' : '' }))

/**
 * `working` is a list separated by spaces. The name in `cancels` must not be in it too, because
 * `call` checks `succeeding` first and would succeed.
 */
function phone(system: keyof typeof agents, working: string, cancels = '') {
  succeeding = working.split(' ')
  cancelled = cancels
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agents[system])
  const wechat = {
    shareService: () => call('message'),
    shareCall: () => call('picture'),
    // Launching bypasses `call`, so it can't fail here, and the name of the app itself is the
    // entry in `calls`.
    launch: (app: string) => { calls.push(app) },
    isInstalled: (app: string) => app === 'com.tencent.mm.dual',
    vmMomentIntentShare: {
      shareSingleImageToMoments: pluginCall('composer'),
      shareTextToMoments: pluginCall('composer'),
      shareVideoToWeChatSession: pluginCall('contacts'),
      shareVideoWithSystemChooser: pluginCall('chooser'),
    },
  }
  // With 'neither', WeChat has no functions at all, so those rows expect no launch.
  Object.assign(window, { orvaneShell: {
    album: { save: async () => { await call('album') } },
    wechat: system === 'neither' ? {} : wechat,
  } satisfies ReturnType<typeof shell> })
}

beforeEach(() => {
  calls = []
  toasts = []
  vi.spyOn(core, 'toast').mockImplementation(text => void toasts.push(text))
  vi.spyOn(core, 'copy').mockResolvedValue(true)
  vi.spyOn(console, 'info').mockReturnValue(undefined)
  // `mockReset` also drops the calls of earlier tests, because the test of the permission dialog
  // compares the whole list.
  vi.mocked(showModal).mockReset().mockResolvedValue({ confirmed: true, text: '' })
  // A download fails with status 404 if its address contains 'lost'.
  vi.stubGlobal('fetch', async (address: string) => ({ ok: !address.includes('lost'), status: 404, blob: async () => new Blob(['x'], { type: 'image/png' }) }))
  Object.assign(navigator, { canShare: () => true, share: () => call('panel') })
})
afterEach(() => {
  vi.unstubAllGlobals()
  delete (window as { orvaneShell?: unknown }).orvaneShell
})

/** Creates a material from a list such as "image image lost.image video http.video file". */
function material(media: string, content = '文案'): Forwarded {
  // The part after the last dot is the type, and the whole word goes into the address:
  // 'lost.image' becomes an image whose download fails, because its address contains 'lost'. An
  // empty string gives no media, since `filter` removes the empty word.
  const list = media.split(' ').filter(Boolean).map(word => normalizeMaterialMediaItem({
    type: word.split('.').at(-1),
    url: `${word.startsWith('http.') ? 'http' : 'https'}://a.test/${word}`,
  }))
  return { content, media: { image: list.filter(({ type }) => type === 'image'), video: list.filter(({ type }) => type === 'video'), file: list.filter(({ type }) => type === 'file') } }
}

const main = 'com.tencent.mm'
const clone = 'com.tencent.mm.dual'
const inAlbum = '图片已保存到相册，请进入朋友圈并从相册选择图片，粘贴文案后自行发表。'
const filmInAlbum = '视频已保存到相册。请进入朋友圈，从相册选择视频并粘贴文案后自行发表。'
const byHand = (what: string) => `请在微信中选择好友/群聊，编辑框粘贴文案后从相册选${what}`

// Take 'image image' on Android with only the album working: the second picture is saved, the
// composer refuses the first one, that one is saved too, and WeChat is opened. A single picture
// goes to the composer before it is saved and, after a refusal, once more with its saved path.
it.each([
  // channel, media, system, functions that succeed, expected calls, expected action and message
  ['moments', 'video', 'iOS', 'message', 'message', 'moment_video_sdk', '已进入微信视频分享界面，请确认视频和文案后自行发表。'],
  ['moments', 'video', 'Android', 'album', `message album ${main}`, 'moment_manual_video', filmInAlbum],
  ['moments', 'http.video', 'Android', 'message album', `album ${main}`, 'moment_manual_video', filmInAlbum],
  ['moments', 'lost.video image', 'iOS', 'album', 'album weixin://', 'moment_manual_video', '视频未能保存到相册，请检查相册权限或网络后重试；当前未完成朋友圈发布。'],
  ['moments', 'image image image image', 'Android', 'album composer', 'album album album composer', 'moment_first_image_handoff', '首图已带入朋友圈，另外3张已保存到相册。若编辑页不能追加，请返回朋友圈并从相册一次选择全部4张图片。'],
  ['moments', 'image image', 'Android', 'album', `album composer album ${main}`, 'moment_manual_all_images', '全部2张图片已保存。首图交接未完成，请进入朋友圈并从相册一次选择全部图片。'],
  ['moments', 'image image lost.image image', 'Android', 'album composer', `album album album ${main}`, 'moment_manual_all_images', '图片准备不完整：已保存3张，失败1张，未启动首图交接。请重试失败图片后再从朋友圈相册选择。'],
  ['moments', 'image image', 'iOS', 'album composer', 'album album weixin://', 'moment_manual_all_images', inAlbum],
  ['moments', 'image', 'Android', 'composer', 'composer', 'moment_first_image_handoff', '首图已带入朋友圈编辑页，请确认图片和文案后自行发表。'],
  ['moments', 'image', 'Android', 'album', `composer album composer ${main}`, 'moment_manual_all_images', inAlbum],
  ['moments', 'lost.image file', 'Android', 'album', main, 'moment_manual_all_images', '图片准备不完整：已保存0张，失败1张。请重试失败图片后再从朋友圈相册选择。'],
  ['moments', '', 'Android', 'composer', 'composer', 'moment_intent_text_share', '已拉起朋友圈发布页，请确认文案后发表'],
  ['moments', '', 'iOS', 'composer', 'weixin://', 'launch_wechat_text_only', '文案已复制，请在微信朋友圈长按相机发布纯文字并粘贴文案'],
  ['moments', 'file', 'iOS', '', 'weixin://', 'launch_wechat', byHand('图')],
  ['weixin', 'video', 'Android', 'contacts', 'contacts', 'video_session_native', '已进入微信「选择好友」页并带上视频，选好联系人即可发送；文案已复制，可在输入框粘贴。'],
  ['weixin', 'video video', 'iOS', 'panel', 'panel', 'video_session_native', '已拉起系统分享面板并带上视频，请选择微信 → 好友；文案已复制，可在输入框粘贴。'],
  ['weixin', 'video', 'Android', 'message', 'contacts chooser message', 'video_session_card', '已进入微信分享界面，请选择好友/群聊。发出的是视频卡片，对方点开即可播放；文案已复制。'],
  ['weixin', 'video', 'Android', 'album', `contacts chooser message album ${main}`, 'launch_wechat', byHand('视频')],
  ['weixin', 'image', 'iOS', 'album picture', 'album picture', 'official_sdk', '已拉起微信会话页'],
  ['weixin', 'image image', 'Android', 'album panel', 'album album panel', 'system_share', '已拉起系统分享面板，请选择微信→好友'],
  ['weixin', 'image lost.image', 'Android', 'album panel', `album ${main}`, 'launch_wechat', byHand('图')],
  ['weixin', 'image image', 'iOS', 'album panel', 'album album weixin://', 'launch_wechat', byHand('图')],
  ['weixin', 'image video', 'Android', 'album contacts picture', `album album ${main}`, 'launch_wechat', byHand('视频')],
  ['weixin_clone', 'video', 'Android', 'contacts chooser', 'chooser', 'video_session_native', '已拉起系统分享面板并带上视频，请选择微信 → 好友；文案已复制，可在输入框粘贴。'],
  ['weixin_clone', 'video', 'Android', 'album message', `chooser album ${clone}`, 'launch_wechat', byHand('视频')],
  ['weixin_clone', 'image', 'Android', 'album picture', `album ${clone}`, 'launch_wechat', byHand('图')],
  ['weixin', 'video', 'neither', 'panel', 'panel', 'video_session_native', '已拉起系统分享面板并带上视频，请选择微信 → 好友；文案已复制，可在输入框粘贴。'],
  ['weixin', 'image', 'neither', 'album', 'album', 'launch_wechat', byHand('图')],
] as const)('%s with "%s" on %s, where "%s" succeeds, calls "%s"', async (channel, media, system, working, ways, action, message) => {
  phone(system, working)
  const outcome = await runForward(material(media), channel)
  expect(calls.join(' ')).toBe(ways)
  expect(outcome).toMatchObject({ action })
  // Outcomes with `guidance` leave the message to the caller; the others have shown a toast. The
  // last toast counts, because a partly failed save may have shown one before.
  expect('guidance' in (outcome as object) ? (outcome as { guidance: string }).guidance : toasts.at(-1)).toBe(message)
})

// The last column is the function that the member cancels. In the second row 'contacts' is refused
// first, so the forward goes on to 'chooser' and has to end there without trying 'message'.
it.each([
  ['moments', 'video', 'iOS', '', 'message'],
  ['weixin', 'video', 'Android', '', 'chooser'],
  ['weixin', 'image', 'iOS', 'album', 'picture'],
  ['weixin', 'image image', 'Android', 'album', 'panel'],
] as const)('stops when the member cancels: %s, %s on %s', async (channel, media, system, working, cancels) => {
  phone(system, working, cancels)
  expect(await runForward(material(media), channel)).toMatchObject({ action: 'user_cancel' })
  expect(calls.at(-1)).toBe(cancels)
})

it('saves the available media, reports the progress and counts the failures', async () => {
  phone('neither', 'album')
  const steps: string[] = []
  // The file isn't counted, because only pictures and videos go to the album. The lost picture
  // still advances the progress, so it runs from 0/3 to 3/3.
  const summary = await runForward(material('image lost.image video file'), 'save_album', { onProgress: (done, total) => steps.push(`${done}/${total}`) })
  expect(summary).toMatchObject({ totalCount: 3, savedCount: 2, failedCount: 1, permissionDenied: false })
  expect((summary as AlbumSaveSummary).items[1]).toMatchObject({ failureStage: 'download', message: '下载失败，状态码：404' })
  expect(steps).toEqual(['0/3', '1/3', '2/3', '3/3'])
  expect(toasts).toEqual(['部分素材保存失败（已保存2，失败1）'])
})

it('doesn\'t open WeChat when the member has to allow access to the album first', async () => {
  phone('Android', '')
  // Has to follow `phone`, which installs a new album. 'auth deny' marks the error as denied
  // access. This function bypasses `call`, so an empty `calls` shows that nothing was shared or
  // launched.
  shell().album!.save = async () => { throw new Error('saveImageToPhotosAlbum:fail auth deny') }
  expect(await runForward(material('image image'), 'weixin')).toMatchObject({ action: 'album_permission_settings', settingsRequested: true })
  // Two pictures were refused, but the dialog is shown once. The toast follows because the
  // settings couldn't be opened; `settingsRequested` is true as soon as the member confirms.
  expect(vi.mocked(showModal).mock.calls).toMatchObject([[{ title: '权限提示' }]])
  expect([calls, toasts]).toEqual([[], ['请在手机设置中开启相册权限']])
})

it('doesn\'t claim that the text was copied when the clipboard has failed', async () => {
  phone('iOS', 'panel')
  vi.mocked(core.copy).mockResolvedValue(false)
  expect(await runForward(material('video'), 'weixin')).toMatchObject({ guidance: '已拉起系统分享面板并带上视频，请选择微信 → 好友。文案未能复制，请长按素材文字手动复制' })
  await runForward(material(''), 'moments')
  // The message starts with '文案已复制', so everything is cut and just the notice is left.
  expect(toasts.at(-1)).toBe('文案未能复制，请长按素材文字手动复制')
})
