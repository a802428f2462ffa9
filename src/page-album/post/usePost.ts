import { onMounted, ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/replies'
import { emit } from '@/platform/events'
import { onBackPress, onLoad, usePage } from '@/platform/pages'
import type { MomentPostSettings } from './record'
import { useCategories } from './useCategories'
import { useMedia } from './useMedia'
import { usePlace } from './usePlace'
import { useSquare } from './useSquare'

/** A page of the app, with its query; a link that came from outside could name anything else. */
const pageRoute = /^[\w-]+(?:\/[\w-]+)*(?:\?.*)?$/

function settingsBefore(): MomentPostSettings {
  const { uid, nickname = '', avatar } = core.userinfo
  return { title: '发表动态', member: { uid, nickname, avatar }, agreement: '', location: false, square: false, summarylen: 0, tags: [] }
}

/** Writes a moment and publishes it. */
export function usePost() {
  const page = usePage()
  const settings = shallowRef(settingsBefore())
  const content = ref('')
  const media = useMedia()
  const place = usePlace()
  const square = useSquare(settings)
  const categories = useCategories()
  const postState = ref(false)
  /** Nothing keeps the member here any more. */
  let mayLeave = false
  let forward = 'album/index?friend=1'

  onLoad((query) => {
    if (query.forward && pageRoute.test(query.forward))
      forward = query.forward
  })
  onMounted(async () => {
    const reply = await core.get<MomentPostSettings | ServerReply>('album/post')
    if (core.isServerReply(reply)) {
      mayLeave = true
      core.report(reply, true)
      return
    }
    settings.value = reply as MomentPostSettings
    page.setTitle(settings.value.title)
  })

  onBackPress(() => {
    if (mayLeave || (!content.value.trim() && media.isEmpty.value))
      return false
    void leave()
    return true
  })

  async function leave() {
    if (!await core.confirm('写好的内容不会保存', '放弃发表？', { confirmText: '放弃', cancelText: '继续编辑' }))
      return
    mayLeave = true
    await core.back()
  }

  async function submitPost() {
    // What was published stays on the screen for as long as the toast.
    if (postState.value || mayLeave)
      return
    if (!content.value.trim() && media.isEmpty.value) {
      core.toast('先说点什么吧~')
      return
    }
    postState.value = true
    try {
      if (await media.settled())
        await publish()
      else
        core.toast('有文件没有上传成功，请重试或删除后再发表')
    }
    finally {
      postState.value = false
    }
  }

  async function publish() {
    const isOn = square.isOn.value
    const { tags, summary } = square.choice
    const reply = await core.post<ServerReply>('album/post', {
      savealbum: 'true',
      data: {
        content: content.value,
        tags: isOn ? tags.join('|') : '',
        vid: media.vid(),
        summary: isOn ? summary : '',
        insquare: isOn ? 1 : 0,
        cid: categories.cid.value,
      },
      position: place.position(),
      thumbs: media.paths(),
    })
    if (reply.type !== 'success') {
      core.report(reply)
      return
    }
    mayLeave = true
    emit('MomentPosted')
    core.toast(String(reply.message ?? ''), reply.redirect === '' ? forward : reply.redirect, 'success')
  }

  return { settings, content, media, place, square, categories, postState, submitPost }
}
