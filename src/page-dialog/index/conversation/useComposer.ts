import { shallowRef, watch } from 'vue'
import { core } from '@/core'
import { kinds } from '@/shared/chat'
import { plainTextToChatHtml } from '@/shared/chat/chatText'
import { isRecalled } from '@/shared/chat/forwardRules'
import { normalizeWechatArticleUrlForShare, shareWechatArticleToChat } from '@/utils/chat/articleLink'
import { SocketSend } from '@/utils/chat/socketFrames'
import type { ChatEditor, EditorContents } from '../screen/editor'
import { everyone, type Mention, mentionedIn, mentionsText } from './mentions'
import { useReturnedText } from './returnedText'
import type { Loading } from './useLoading'
import type { Messages } from './useMessages'
import type { Sending } from './useSending'

const EMPTY_LINE = '<p><br></p>'

/** Removes the empty lines at both ends. */
export function trimmed(html: string): string {
  return html.replace(/^(?:<p>(?:<br>|&nbsp;|\s)*<\/p>)+|(?:<p>(?:<br>|&nbsp;|\s)*<\/p>)+$/g, '')
}

/** Whether the only change to a text is one added line break. */
function isBreakAdded(previous: string, text: string): boolean {
  const at = [...text].findIndex((character, place) => character !== previous[place])
  return text[at] === '\n' && text.slice(0, at) + text.slice(at + 1) === previous
}

/** The text in the editor: its mentions, and sending it. */
export function useComposer({ chat, findMessage, postchat, GetnewChat }: Messages & Loading & Sending) {
  const editor = shallowRef<ChatEditor>()
  /** the members who were selected for a mention in this text, and those of the texts sent before */
  let selected: Mention[] = []
  let sent: Mention[] = []
  let lastText = ''
  /** the message without the line break that was typed last */
  let beforeBreak: string | undefined
  let hasToldTyping = false

  const { postdata } = chat

  function setMessage(html: string, mentions = selected) {
    selected = mentions
    postdata.message = html
    editor.value?.setContents(html)
    lastText = editor.value?.getContents().text ?? ''
  }

  const giveBack = useReturnedText({ chat, setMessage })

  /** A recalled text mentions the same members again. Those from before the page was opened are known by their messages. */
  function doReedit(html: string) {
    const writers = chat.data.messages.filter(({ gid, nickname }) => gid && nickname).map(({ uid, nickname }) => ({ uid, nickname }))
    setMessage(html, [...sent, ...writers, ...chat.data.ismanager ? [everyone] : []])
    selected = mentions()
  }

  function onEditorReady(ready: ChatEditor) {
    editor.value = ready
    if (postdata.message)
      setMessage(postdata.message)
  }

  function InputInput({ html, text }: EditorContents) {
    const previous = lastText
    const isBreak = isBreakAdded(previous, text)
    const beforeFirst = isBreak ? beforeBreak : undefined
    beforeBreak = isBreak ? postdata.message : undefined
    lastText = text
    if (!html || html === EMPTY_LINE) {
      postdata.message = ''
      return
    }
    postdata.message = html
    tellTyping()
    removeMention(previous, text)
    if (chat.type === 'group' && text.length > previous.length && text.endsWith('@\n'))
      chooseMention()
    if (core.userset.post_center !== 1 || !text.trim())
      return
    // With this setting, two line breaks in a row send the message, at the end of the text or within it.
    if (beforeFirst)
      postdata.message = beforeFirst
    if (beforeFirst || (text.endsWith('\n\n\n') && text.length > previous.length))
      void sendText()
  }

  function chooseMention() {
    editor.value?.blur()
    chat.showmodal = 'groupat'
  }

  /** Tells the peer only once that the member is typing, until the editor loses the focus or the text is sent. */
  function tellTyping() {
    const peer = chat.data.member?.usersign
    if (chat.type !== 'normal' || hasToldTyping || !peer)
      return
    hasToldTyping = true
    SocketSend({ type: 'Typing', chatid: core.userinfo.uid, dialogtype: 'normal', title: '对方正在输入中...' }, [peer])
  }

  /** Deleting the last character of a mention at the end of the text deletes the whole mention. */
  function removeMention(previous: string, text: string) {
    const end = text.slice(0, -1)
    const [name] = selected.map(({ nickname }) => nickname).filter(name => end.endsWith(`@${name}`)).sort((one, other) => other.length - one.length)
    if (name === undefined || previous !== `${end} \n`)
      return
    const at = postdata.message.lastIndexOf(plainTextToChatHtml(`@${name}`))
    setMessage(`${postdata.message.slice(0, at)}</p>`)
    InputInput(editor.value?.getContents() ?? { html: '', text: '' })
  }

  function InputBule() {
    hasToldTyping = false
  }

  const mentions = () => mentionedIn(lastText, selected)

  /** `hasSign`: the text already ends with the "@". */
  function doAtUser({ uid, nickname: given }: Mention, hasSign = false) {
    if (chat.type !== 'group' || mentions().some(mention => mention.uid === uid))
      return
    // As the editor returns it.
    const nickname = given.replaceAll('\u00A0', ' ')
    selected = [...mentions(), { uid, nickname }]
    editor.value?.insertText(hasSign ? `${nickname} ` : `${postdata.message ? ' ' : ''}@${nickname} `)
  }

  /** Returns the quote for the next message of any kind and removes it from the composer. */
  function takeQuote() {
    const { quote, quotemid } = postdata
    Object.assign(postdata, { quote: '', quotemid: undefined })
    return { quote, quotemid }
  }

  // Nobody passes on what its writer has taken back.
  watch(() => {
    const quoted = postdata.quotemid && findMessage(postdata.quotemid)
    return quoted && isRecalled(quoted)
  }, isGone => isGone && takeQuote())

  function clear() {
    Object.assign(postdata, { message: '', at: '', quote: '', quotemid: undefined })
    hasToldTyping = false
    lastText = ''
    sent = [...selected, ...sent]
    selected = []
    editor.value?.clear()
  }

  /** Sends the text. The link of an article is shared as a card instead. */
  async function sendText() {
    const message = trimmed(postdata.message)
    const link = chat.chatid ? normalizeWechatArticleUrlForShare(message) : ''
    if (link)
      return shareArticle(link)
    const at = mentionsText(mentions().filter(({ uid }) => uid !== core.userinfo.uid))
    const { quote, quotemid } = postdata
    if (postchat({ message, highmode: kinds.text, at, quote, quotemid }))
      clear()
  }

  async function shareArticle(link: string) {
    const { uid } = core.userinfo
    clear()
    const message = await shareWechatArticleToChat(link, chat.chatid, chat.type).catch(() => undefined)
    if (message?.id)
      await GetnewChat(message.id)
    else
      giveBack(`<p>${link.replaceAll('&', '&amp;')}</p>`, uid)
  }

  function postchatbybtn(source: 0 | 1 = 1) {
    if (source)
      editor.value?.focus()
    void sendText()
  }

  return { editor, setMessage, doReedit, mentions, onEditorReady, InputInput, InputBule, postchatbybtn, doAtUser, takeQuote }
}
