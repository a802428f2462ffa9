/*
 * Plays through closing and reopening the app to check what is remembered about requests without
 * an answer. Each restart loads the modules afresh while the simulated IndexedDB stays, so
 * knowledge of earlier requests can only come from storage. `sent` collects the request ids across
 * restarts, which lets a test compare the key before and after one.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'

type Answer = 'lost' | 'none yet' | 'good'

let sent: unknown[] = []

/** Starts the app anew with what the phone has stored. */
async function restart() {
  // Without this the imports below would return the cached modules, whose maps in memory still
  // know the earlier attempts.
  vi.resetModules()
  const { openStorage, storage } = await import('@/platform/storage')
  await openStorage()
  const { core } = await import('@/core')
  const { idempotentPost } = await import('./idempotentPost')
  const { postOnce } = await import('./postOnce')
  // Has to come from the fresh modules too: `idempotentPost` checks with `instanceof`, and the
  // class of an earlier start would not match.
  const { CallFailed } = await import('@/core/callFailed')
  core.userinfo = { uid: 7, groupid: 1, avatar: '', token: 'a' }
  const confirm = vi.spyOn(core, 'confirm').mockResolvedValue(true)
  // Counts by title, because the warning after a lost answer goes through `confirm` as well.
  const questions = () => confirm.mock.calls.filter(([, title]) => title === '确定再次提交？').length
  const send = vi.spyOn(core, 'post')

  function answerWith(answer: Answer) {
    send.mockImplementation(async (_, __, options) => {
      sent.push(options?.requestid)
      if (answer === 'lost')
        throw new CallFailed('timeout')
      // A promise that never settles stands for an app closed while the request is under way.
      return answer === 'good' ? { type: 'success' } : new Promise(() => {})
    })
  }

  const withdraw = (answer: Answer) => {
    answerWith(answer)
    const data = { amount: 20, remark: '给妈妈' }
    return idempotentPost()('credit/cash', { ...data, passport: '%04%07' }, {}, data).catch(() => {})
  }
  const publish = (answer: Answer) => {
    answerWith(answer)
    return postOnce('album/post', { data: '早上好' }, { list: async () => [], answer: () => ({ type: 'success' }) }).catch(() => {})
  }
  return { storage, withdraw, publish, questions }
}

beforeEach(async () => {
  vi.useRealTimers()
  sent = []
  const { storage } = await restart()
  storage.clear()
  await storage.save('cleared', true)
})

it.each(['withdraw', 'publish'] as const)('asks before what had no answer when the app was closed is repeated, and gives it the same key: %s', async (action) => {
  for (const answer of ['lost', 'none yet'] as const) {
    sent = []
    // Not awaited, since with 'none yet' it would never end. Waiting for the request is enough:
    // its id is noted before it is sent.
    void (await restart())[action](answer)
    await vi.waitFor(() => expect(sent).toHaveLength(1))
    const app = await restart()
    await app[action]('good')
    expect([app.questions(), sent[1]]).toEqual([1, sent[0]])

    const next = await restart()
    await next[action]('good')
    await next[action]('good')
    // The good answer has removed the note, so both later requests go out without a question and
    // with new ids: four requests, three different ids.
    expect([next.questions(), new Set(sent).size]).toEqual([0, 3])
  }
})

it('keeps only a digest of a payment, and no longer than a day', async () => {
  const { storage, withdraw } = await restart()
  const known = storage.keys()
  await withdraw('lost')
  const kept = storage.keys().filter(key => !known.includes(key)).map(key => [key, storage.get<object>(key)] as const)
  expect(kept.map(([key, post]) => [/^unanswered_\w+$/.test(key), Object.keys(post!)])).toEqual([[true, ['requestid', 'sentAt']]])

  // Only `Date` is faked, so real timers keep working during the restart.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * 3600_000 })
  const app = await restart()
  await app.withdraw('good')
  expect(app.questions()).toBe(0)
})
