// @vitest-environment node
import 'fake-indexeddb/auto'
import { entries, createStore } from 'idb-keyval'
import { beforeEach, expect, it, vi } from 'vitest'

/** The window of the last start, with its events only. */
let page: EventTarget

/** The storage as the next start of the app finds it. */
async function restart() {
  // The modules add their page listeners through the global function, so each start gets its own
  // target. Events sent to an older page then reach only that page's instance.
  page = new EventTarget()
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  vi.resetModules()
  const { openStorage, storage } = await import('./storage')
  await openStorage()
  return storage
}

beforeEach(async () => (await restart()).clear())

it('copies values on the way in and out', async () => {
  const storage = await restart()
  const given = { list: [1] }
  storage.set('a', given)
  given.list.push(2)
  storage.get<typeof given>('a')?.list.push(3)
  expect(storage.get('a')).toEqual({ list: [1] })
})

it('keeps the newest value, whatever was still being written', async () => {
  const storage = await restart()
  const first = storage.save('a', 'old')
  // These two turns let the first batch close and its write begin. The changes below share a
  // second batch, which looks up memory only when it writes, so 'older' and the 1 never reach the
  // disk.
  await Promise.resolve()
  await Promise.resolve()
  storage.set('a', 'older')
  storage.set('gone', 1)
  storage.remove('gone')
  await Promise.all([first, storage.save('a', 'new')])
  const next = await restart()
  expect(next.keys()).toEqual(['a'])
  expect(next.get('a')).toBe('new')
})

it('lets two tabs update a value without losing a change, and without bringing back a removed one', async () => {
  const one = await restart()
  one.create('a', 0)
  await one.update<number>('a', count => count + 1)
  const other = await restart()
  // The value is 1 here. Each update reads and writes within one readwrite transaction, and these
  // run one after the other, so three of them give 4 whichever tab comes first.
  await Promise.all([one, other, one].map(tab => tab.update<number>('a', count => count + 1)))
  expect((await restart()).get('a')).toBe(4)
  await one.update('a', () => undefined)
  expect(await other.update<number>('a', count => count + 1)).toBeUndefined()
  expect((await restart()).keys()).toEqual([])
})

it('keeps no other page waiting while its own is left, and then finishes what it was doing', async () => {
  const storage = await restart()
  await storage.save('a', 1)
  const left = page
  const updated = storage.update<number>('a', count => count + 1)
  await new Promise(process.nextTick)
  // Must come before the next start, since the handler waits for 'pageshow' on the global
  // function, which still belongs to this page. It aborts the open update, and `later` waits
  // without opening a transaction, so the new page reads 1.
  left.dispatchEvent(new Event('pagehide'))
  const later = storage.update<number>('a', count => count + 1)
  const other = await restart()
  expect(other.get('a')).toBe(1)
  await other.save('a', 5)
  left.dispatchEvent(new Event('pageshow'))
  expect((await Promise.all([updated, later])).sort()).toEqual([6, 7])
  // The abort must not pass for an ended session, or this save would resolve without reaching the
  // disk.
  await storage.save('a', 8)
  expect((await restart()).get('a')).toBe(8)
})

it('clears its own keys and nothing else', async () => {
  const others = createStore('somebody-else', 'values')
  await others('readwrite', (store) => { store.put('theirs', 'key') })
  const storage = await restart()
  await storage.save('a', 1)
  storage.clear()
  await storage.save('b', 2)
  expect((await restart()).keys()).toEqual(['b'])
  expect(await entries(others)).toEqual([['key', 'theirs']])
})

it('keeps a tab from writing for a session that another one has ended, until it goes on with the new one', async () => {
  const old = await restart()
  await Promise.all([old.save('private', 1), old.save('setting', 1)])
  const tab = await restart()
  await old.save('unknown to the other', 1)
  tab.remove('private')
  await tab.beginSession()
  await tab.save('setting', 2)

  old.create('private', 2)
  // Resolves although nothing is written: adding the key of the ended session fails, and from then
  // on this tab keeps its values in memory, where the update below makes 4 out of 3.
  await old.save('setting', 3)
  expect(await old.isStored('setting')).toBe(false)
  await expect(old.beginSession()).rejects.toBeDefined()
  expect(await old.update<number>('setting', setting => setting + 1)).toBe(4)
  const next = await restart()
  expect([next.keys(), next.get('setting')]).toEqual([['setting'], 2])

  expect(await old.ofNewSession('setting')).toBe(2)
  await old.followSession()
  expect([old.get('setting'), await old.ofNewSession('setting')]).toEqual([2, undefined])
  await old.save('setting', 5)
  expect((await restart()).get('setting')).toBe(5)

  await old.beginSession()
  // Signing in first adopts the session number on the disk, so this succeeds where the plain call
  // above was rejected. It replaces the 5 with the 2 in this tab's memory.
  await tab.beginSession(true)
  await old.save('setting', 6)
  expect((await restart()).get('setting')).toBe(2)
})

it('rejects when the storage is full, and still writes smaller values', async () => {
  const storage = await restart()
  const put = IDBObjectStore.prototype.put
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, value: string, key) {
    if (value.length > 100)
      throw new DOMException('full', 'QuotaExceededError')
    return put.call(this, value, key)
  })
  // Both fall into one transaction, which fails as a whole; each key is then written by itself. As
  // JSON they have 202 and 3 characters, against a limit of 100.
  const big = storage.save('big', 'x'.repeat(200))
  const small = storage.save('small', 'x')
  await expect(big).rejects.toThrow('full')
  await small
  expect((await restart()).keys()).toEqual(['small'])
})

it('lets a tab read what another one has changed of the shared values', async () => {
  const openTab = async (): Promise<typeof import('./storage')> => {
    await restart()
    const tab = await import('./storage')
    tab.shareInTabs(key => key.startsWith('shared'))
    return tab
  }
  const one = await openTab()
  await Promise.all(['shared', 'sharedGone', 'own'].map(key => one.storage.save(key, 'old')))
  const other = await openTab()
  one.storage.set('shared', 'new')
  one.storage.remove('sharedGone')
  one.storage.set('own', 'new')
  // Messages arrive in the order they were sent, so once the removal is here, 'shared' is, too.
  // 'own' matches no shared key and is never sent.
  await vi.waitFor(() => expect(other.storage.get('sharedGone')).toBeUndefined())
  expect([other.storage.get('shared'), other.storage.get('own')]).toEqual(['new', 'old'])
})
