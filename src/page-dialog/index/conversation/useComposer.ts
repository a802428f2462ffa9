import { shallowRef } from 'vue'
import { core } from '@/core'
import { kinds } from '@/shared/chat'
import { normalizeWechatArticleUrlForShare, shareWechatArticleToChat } from '@/utils/chat/articleLink'
import { plainTextToChatHtml } from '@/shared/chat/chatText'
import { SocketSend } from '@/utils/chat/socketFrames'
import type { ChatEditor, EditorContents } from '../screen/editor'
import { everyone, mentionedIn, mentionsText } from './mentions'
import type { Loading } from './useLoading'
import type { Messages } from './useMessages'
import type { Sending } from './useSending'

const emptyLine = '<p><br></p>'

/** Without the empty lines at both ends. */
function trimmed(html: string): string {
  return html.replace(/^(?:<p>(?:<br>|&nbsp;|\s)*<\/p>)+|(?:<p>(?:<br>|&nbsp;|\s)*<\/p>)+$/g, '')
}

/** Whether a text has grown by nothing but one line break. */
function isBreakAdded(previous: string, text: string): boolean {
  const at = [...text].findIndex((character, place) => character !== previous[place])
  return text[at] === '\n' && text.slice(0, at) + text.slice(at + 1) === previous
}

/** What the member types: mentions in it, and sending it. */
export function useComposer({ chat, postchat, GetnewChat }: Messages & Loading & Sending) {
  const editor = shallowRef<ChatEditor>()
  /** whom the member chose to mention */
  const chosen = new Map<string, number>()
  let lastText = ''
  /** the message before the line break that was typed just now */
  let beforeBreak: string | undefined
  let toldTyping = false

  const { postdata } = chat

  function write(html: string) {
    postdata.message = html
    editor.value?.setContents(html)
    lastText = editor.value?.getContents().text ?? ''
  }

  function onEditorReady(ready: ChatEditor) {
    editor.value = ready
    if (postdata.message)
      write(postdata.message)
  }

  function InputInput({ html, text }: EditorContents) {
    const previous = lastText
    const isBreak = isBreakAdded(previous, text)
    const beforeFirst = isBreak ? beforeBreak : undefined
    beforeBreak = isBreak ? postdata.message : undefined
    lastText = text
    if (!html || html === emptyLine) {
      postdata.message = ''
      return
    }
    postdata.message = html
    tellTyping()
    removeMention(previous, text)
    if (chat.type === 'group' && text.length > previous.length && text.endsWith('@\n'))
      askWhom()
    if (core.userset.post_center !== 1 || !text.trim())
      return
    // A second line break in a row sends, for members who want it so: at the end of the text and within it.
    if (beforeFirst)
      postdata.message = beforeFirst
    if (beforeFirst || (text.endsWith('\n\n\n') && text.length > previous.length))
      void sendText()
  }

  function askWhom() {
    editor.value?.blur()
    chat.showmodal = 'groupat'
  }

  /** One notice for a burst of typing. */
  function tellTyping() {
    const peer = chat.data.member?.usersign
    if (chat.type !== 'normal' || toldTyping || !peer)
      return
    toldTyping = true
    SocketSend({ type: 'Typing', chatid: core.userinfo.uid, dialogtype: 'normal', title: '对方正在输入中...' }, [peer])
  }

  /** A mention at the end goes as a whole with its last character. */
  function removeMention(previous: string, text: string) {
    const end = text.slice(0, -1)
    const name = [...chosen.keys()].find(name => end.endsWith(`@${name}`))
    if (!name || previous !== `${end} \n`)
      return
    const at = postdata.message.lastIndexOf(plainTextToChatHtml(`@${name}`))
    write(`${postdata.message.slice(0, at)}</p>`)
    InputInput(editor.value?.getContents() ?? { html: '', text: '' })
  }

  function InputBule() {
    toldTyping = false
  }

  /** Everybody who has written here can be named; a name chosen by hand says who is meant. */
  function mentions(): string {
    if (chat.type !== 'group')
      return ''
    const people = new Map(chat.data.messages.map(({ nickname, uid }) => [nickname, uid]))
    if (chat.data.ismanager)
      people.set(everyone.nickname, everyone.uid)
    chosen.forEach((uid, name) => people.set(name, uid))
    return mentionsText(mentionedIn(lastText, people).filter(uid => uid && uid !== core.userinfo.uid))
  }

  /** `hasSign`: the member has typed the "@" */
  function doAtUser({ uid, nickname }: { uid: number, nickname: string }, hasSign = false) {
    if (chat.type !== 'group')
      return
    const isNamed = mentionedIn(lastText, new Map([[nickname, uid]])).length > 0
    chosen.set(nickname, uid)
    if (!isNamed)
      editor.value?.insertText(hasSign ? `${nickname} ` : `${postdata.message ? ' ' : ''}@${nickname} `)
  }

  /** What the next message answers, whatever kind it is. */
  function takeQuote() {
    const { quote, quotemid } = postdata
    Object.assign(postdata, { quote: '', quotemid: undefined })
    return { quote, quotemid }
  }

  function clear() {
    Object.assign(postdata, { message: '', at: '', quote: '', quotemid: undefined })
    toldTyping = false
    lastText = ''
    chosen.clear()
    editor.value?.clear()
  }

  /** Only a text that is the editor's own leaves the editor. */
  async function sendText() {
    const message = trimmed(postdata.message)
    const link = chat.chatid ? normalizeWechatArticleUrlForShare(message) : ''
    if (link)
      return shareArticle(link)
    const at = mentions()
    const { quote, quotemid } = postdata
    const sent = postchat({ message, highmode: kinds.text, at, quote, quotemid })
    if (message)
      clear()
    await sent
  }

  async function shareArticle(link: string) {
    clear()
    const message = await shareWechatArticleToChat(link, chat.chatid, chat.type).catch(() => undefined)
    if (message?.id)
      await GetnewChat(message.id)
    else
      write(`<p>${link.replaceAll('&', '&amp;')}</p>${postdata.message}`)
  }

  function postchatbybtn(source: 0 | 1 = 1) {
    if (source)
      editor.value?.focus()
    void sendText()
  }

  return { editor, write, onEditorReady, InputInput, InputBule, postchatbybtn, doAtUser, takeQuote }
}
