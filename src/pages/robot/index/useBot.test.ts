/*
 * Tests that a failed question survives reopening the page and can be resent with its original
 * text. The composable runs in a test page, and the mocked posts fail and succeed in turn. Both
 * pages use the same cache, which is how the second one gets the conversation of the first.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useBot } from './useBot'

enableAutoUnmount(afterEach)

async function openBot() {
  let bot!: ReturnType<typeof useBot>
  await openTestPage({ setup: () => {
    bot = useBot()
    return () => undefined
  } })
  await flushPromises()
  return bot
}

const answer = (id: number) => ({ type: 'success', message: { id, uid: 1, status: 1, message: 'asked' }, reply: { id: id + 1, uid: 9, status: 1, message: 'answer' } })

it('keeps a failed question when the page is opened again, and can resend it unchanged', async () => {
  vi.spyOn(core, 'get').mockResolvedValue({ member: { uid: 9 }, uid: 1, messages: [] })
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  const post = vi.spyOn(core, 'post').mockRejectedValueOnce(new Error('no network')).mockResolvedValueOnce(answer(10)).mockRejectedValueOnce(new Error('no network')).mockResolvedValueOnce(answer(20))
  const ask = async (bot: ReturnType<typeof useBot>, text: string) => {
    bot.postchat(text)
    await flushPromises()
  }
  const first = await openBot()
  await ask(first, '<b>1 & 2</b>\nthree')
  await ask(first, 'second')

  const again = await openBot()
  await ask(again, 'third')
  const states = () => again.conversation.value!.messages.map(({ status }) => status)
  // The cached rows are the failed first question, the second one and its answer; the first
  // failure was saved only with that answer. The third question has just failed.
  expect(states()).toEqual([-1, 1, 1, -1])

  again.resend(again.conversation.value!.messages[0]!.id)
  await flushPromises()
  expect(post).toHaveBeenLastCalledWith('robot/postchat', expect.objectContaining({ message: '<b>1 & 2</b>\nthree' }), { quiet: true })
  // The resent question keeps its place, while its answer goes to the end.
  expect(states()).toEqual([1, 1, 1, -1, 1])
})
