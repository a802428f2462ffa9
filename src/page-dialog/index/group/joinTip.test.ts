/*
 * Checks which lines of a group count as join notices, and whom they name when the links, the
 * fields or only the text tell it.
 */
import { expect, it } from 'vitest'
import type { ChatMessage } from '@/shared/chat'
import { getGroupJoinTip, isGroupJoinNotice } from './joinTip'

/**
 * Without a sender and with a group, the line passes the first check, so each case only changes
 * what it is about.
 */
const line = (message: string, more: Partial<ChatMessage> = {}) => ({ uid: 0, gid: 1, touid: 0, highmode: 8, message, special: { type: 'normal', value: '' }, ...more }) as ChatMessage
const link = (name: string, uid: number) => `<a href="member/index?uid=${uid}">${name}</a>`

it.each([
  ['two links', line(`${link('A', 5)} 邀请 ${link('B', 7)} 加入群聊`), { inviter: { uid: 5, name: 'A' }, invitee: { uid: 7, name: 'B' } }],
  ['a name alone', line('小李 加入了群聊', { touid: 9 }), { inviter: undefined, invitee: { uid: 9, name: '小李' } }],
  ['a known inviter', line(`${link('B', 7)} 进群`, { invite_uid: 5 }), { inviter: { uid: 5, name: 'Mei' }, invitee: { uid: 7, name: 'B' } }],
  ['an unknown inviter', line('加入', { invite_uid: 6 }), { inviter: undefined, invitee: { uid: 0, name: '某用户' } }],
])('reads the new member and the inviter from %s', (_, message, tip) => {
  expect(isGroupJoinNotice(message)).toBe(true)
  // Only inviter 5 has a nickname here. Inviter 6 is therefore left out, and with no text before
  // 加入 the new member gets the fallback name.
  expect(getGroupJoinTip(message, new Map([[5, 'Mei']]))).toEqual(tip)
})

it.each([
  ['a welcome', line('欢迎加入周末爬山')],
  ['a message of a member', line(link('加入', 7), { uid: 3, highmode: 1 })],
  ['a recalled message', line(link('加入', 7), { special: { type: 'revoked', value: '' } })],
])('is no join notice: %s', (_, message) => expect(isGroupJoinNotice(message)).toBe(false))
