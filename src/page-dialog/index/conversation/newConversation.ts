/*
 * Builds the state of a conversation before the server has sent anything. The record starts with
 * an empty reply and an empty message draft, both made by their own functions. Every call creates
 * new objects and arrays, so changing one conversation can't alter another.
 */
import type { DialogReply, PostData } from './conversation.dto'
import type { ConversationRecord } from './types'

export function emptyReply(): DialogReply {
  // The zeros match the empty list: no newest message, no cursor for older ones and no group.
  return {
    title: '会话',
    messages: [],
    lastid: 0,
    firstid: 0,
    avatar: '',
    group: { id: 0, uid: 0, notice: '', noticedate: 0, description_img: '' },
    ismanager: false,
    showread: false,
    customMenus: [],
    imgcompress: 0,
    disableShare: [3, 5, 6],
    isreport: false,
  }
}

function emptyPostData(): PostData {
  return { message: '', at: '', vid: 0, highmode: 0, yuyintime: 0, dialogtype: 'normal', exkey: '', quote: '', cid: 0 }
}

export function newConversation(): ConversationRecord {
  // The routes are complete here because a reply may name only some of them, or none.
  return {
    owner: 0,
    chatid: 0,
    type: 'normal',
    key: '',
    dialogId: 1,
    inited: false,
    isCurrent: false,
    loadFailed: false,
    inDialog: true,
    data: emptyReply(),
    showsUnsentOnly: false,
    postApi: { message: 'dialog/postchat', location: 'dialog/location', readMsg: 'dialog/setreader' },
    postdata: emptyPostData(),
    viewHistory: false,
    selecting: false,
    loadingHistory: false,
    readid: 0,
    chatHasRemain: false,
    locateRedpacketMid: 0,
    locateRedpacketRid: 0,
    highlightMid: 0,
    chatimages: [],
    redpacket: 0,
    showmodal: '',
    authorizeText: '',
  }
}
