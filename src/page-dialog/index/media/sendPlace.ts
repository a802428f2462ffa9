/*
 * Lets the user choose a place and sends it as a location message. Permission comes first, then
 * either a web page takes over or the platform's chooser returns a place, which sendPlace turns
 * into a temporary row, a preview and a post.
 */
import { core } from '@/core'
import type { Place } from '@/platform/location'
import { kinds } from '@/shared/chat'
import { useRootStore } from '@/store/root'
import { announcePost, postPlace } from '../conversation/previews'
import type { Conversation } from '../conversation/useConversation'

/**
 * With the permission already granted no question is shown; otherwise the user's answer decides.
 */
async function mayAskPosition(): Promise<boolean> {
  return useRootStore().permissions.location === 'authorized'
    || core.confirm('需要打开定位权限获取当前位置，请授予应用获取定位权限', '获取位置权限')
}

export async function doChooseLocation(conversation: Conversation) {
  const { chatid: cid, type } = conversation.chat
  conversation.chat.authorizeText = ''
  if (!await mayAskPosition())
    return
  // In this mode the web page receives the conversation's id and type, and nothing is sent from
  // here.
  if (core.system.locationByWeb) {
    core.navito(`${core.url('location', 'mobile')}&cid=${cid}&type=${type}`)
    return
  }
  try {
    const place = await core.chooseLocation()
    // Leaving the chooser without a place is no error and shows no toast.
    if (place)
      sendPlace(conversation, place)
  }
  catch (error) {
    console.warn('Choosing a location failed:', error)
    core.toast('获取位置失败')
  }
}

function sendPlace({ chat, posttemp, postrow }: Conversation, place: Place) {
  const { name, address, latitude, longitude } = place
  const { cid, dialogtype, exkey } = chat.postdata
  const value = { name, address, latitude, longitude, cover: core.static('images/img_location.jpg') }
  const spct = `[位置]${name}`
  const row = posttemp({ highmode: kinds.location, message: '', special: { type: 'location', value, simpleContent: spct } })
  announcePost(postPlace(chat), spct)
  // The temporary row is passed along with its request, so it must be created first. The cover is
  // a local image for display and is left out of the posted data.
  postrow(row, 'location', { data: { ...value, cover: undefined, status: true }, cid, dialogtype, exkey })
}
