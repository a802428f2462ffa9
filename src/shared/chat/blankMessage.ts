import { type ChatMessage, kinds } from '../chat'

/** A sent text message from the given fields; the other required ones are empty. */
export function blankMessage(fields: Pick<ChatMessage, 'id'> & Partial<ChatMessage>): ChatMessage {
  return {
    uid: 0,
    touid: 0,
    gid: 0,
    nickname: '',
    avatar: '',
    addtime: 0,
    datetime: '',
    highmode: kinds.plain,
    message: '',
    vid: 0,
    poster: '',
    yuyintime: 0,
    at: 0,
    status: 1,
    isread: 0,
    url: '',
    special: { type: 'normal', value: '' },
    ...fields,
  }
}
