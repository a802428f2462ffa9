// @vitest-environment node
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Client from 'better-sqlite3'
import { asc, lt, sql } from 'drizzle-orm'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createApp } from '../app'
import { openData } from '../data'
import { assistants } from '../data/assistant'
import { messages } from '../data/conversations'
import { groups } from '../data/groups'
import { changeMember, findMember, members, memberSettings, memberSettingsOf } from '../data/members'
import { paged } from '../paging'
import { collect } from '../routes'
import { Refusal } from '../routing'
import { phone } from '../testing'

describe('a database file', () => {
  // Each test gets a folder of its own, since a database in memory could be neither reopened nor
  // locked by a second client.
  let folder = ''
  const memo = { cid: 2, highmode: 1 }

  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), 'orvane-test-'))
  })
  afterEach(() => rmSync(folder, { recursive: true }))

  it('of an older version gets the new tables, columns and indexes, and keeps its rows', () => {
    // Makes a current database first; the raw statements below then take it back to an older
    // shape, so that `openData` has to upgrade a file that holds rows.
    const old = openData(folder)
    old.change(members, { uid: 1 }, { bio: '旧的' })
    old.change(members, { uid: 2 }, { banned: true })
    // The groups table still exists at the next start, so its samples must not be inserted again:
    // 101 stays away while 102 remains.
    old.remove(groups, { id: 101 })
    old.add(memberSettings, { uid: 1, recommend: false })
    old.close()
    const client = new Client(join(folder, 'orvane.db'))
    client.exec('DROP INDEX members_alias; DROP TABLE provider_accounts')
    for (const column of ['regcode', 'avatar', 'crowd'])
      client.exec(`ALTER TABLE members DROP COLUMN ${column}`)
    // The table definition doesn't know `gone`; as the column is NOT NULL, the `add` at the end
    // works only thanks to its default.
    client.exec('ALTER TABLE member_settings DROP COLUMN recommend; ALTER TABLE members ADD COLUMN gone TEXT NOT NULL DEFAULT \'\'')
    client.close()

    const data = openData(folder)
    expect(findMember(data, 1)).toMatchObject({ bio: '旧的', regcode: '86', avatar: findMember(openData(), 9)!.avatar.replace('9', 'default'), crowd: 0 })
    expect(findMember(data, 2)?.banned).toBe(true)
    expect(memberSettingsOf(data, 1).recommend).toBe(true)
    expect([101, 102].map(id => data.count(groups, { id }))).toEqual([0, 1])
    expect(data.add(members, { nickname: '新人' }).uid).toBeGreaterThan(42)
    data.close()
  })

  it('of an older version keeps a paid professional plan', () => {
    openData(folder).close()
    const client = new Client(join(folder, 'orvane.db'))
    // The expiry moves to `proUntil` only for the level 'pro': 500 is kept, while the 600 of
    // 'basic' becomes 0.
    client.exec(`DELETE FROM assistants; ALTER TABLE assistants DROP COLUMN proUntil; ALTER TABLE assistants ADD COLUMN level TEXT;
      INSERT INTO assistants (uid, level, expires) VALUES (1, 'pro', 500), (2, 'basic', 600)`)
    client.close()

    const data = openData(folder)
    expect([1, 2].map(uid => data.find(assistants, { uid })?.proUntil)).toEqual([500, 0])
    data.close()
  })

  it('that another process locks can be read, and is written in order after the lock', async () => {
    const app = createApp({ folder })
    const lin = phone(app, 1)
    const backup = new Client(join(folder, 'orvane.db'))
    // Takes the write lock on a second connection. In WAL mode others can still read, but the
    // app's writes fail with SQLITE_BUSY and have to wait.
    backup.exec('BEGIN IMMEDIATE')
    const texts = ['一', '二', '三']
    const sent = Promise.all(texts.map(message => lin.post('dialog/postchat', { ...memo, message })))
    expect(await lin.get('member', { uid: 2 })).toMatchObject({ title: '名片' })
    expect(app.data.count(messages, { message: texts[0] })).toBe(0)
    backup.exec('COMMIT')
    expect(await sent).toMatchObject(texts.map(message => ({ message: { message } })))
    // Newest first, hence the reversed texts: the ids must follow the order of the requests,
    // though all three waited for the same lock.
    expect(backup.prepare('SELECT message FROM messages ORDER BY id DESC LIMIT 3').all()).toMatchObject([...texts].reverse().map(message => ({ message })))
    backup.close()
    app.data.close()
  })

  it('on a full disk refuses writes with a message, and can still be read', async () => {
    vi.spyOn(console, 'error').mockReturnValueOnce()
    const app = createApp({ folder })
    const lin = phone(app, 1)
    const limit = (pages: number) => app.data.db.get(sql.raw(`PRAGMA max_page_count = ${pages}`))
    limit(1)
    // 4000 characters of 3 bytes each are 12,000 bytes, more than a default page of 4096 holds, so
    // the insert needs new pages.
    const long = { ...memo, message: '长'.repeat(4000) }
    expect(await lin.post('dialog/postchat', long)).toMatchObject({ type: 'error', message: '服务器存储空间已满，暂时无法保存' })
    expect(await lin.get('member', { uid: 2 })).toMatchObject({ title: '名片' })
    limit(100_000)
    expect(await lin.post('dialog/postchat', long)).toMatchObject({ status: 1 })
    app.data.close()
  })
})

it('a failed transaction changes nothing and sends no events', () => {
  const app = createApp()
  const { data } = app
  const { events } = phone(app, 2)
  const lin = findMember(data, 1)!
  function work() {
    changeMember(data, lin, { bio: 'a' })
    // Joins the outer transaction, so the event has to wait for the outer commit, not for the end
    // of this call.
    data.transaction(() => data.push(2, { type: 'news' }))
    expect(events).toEqual([])
  }
  expect(() => data.transaction(() => {
    work()
    throw new Refusal('refused')
  })).toThrow('refused')
  // `work` has already written when the promise is returned, so this refusal must roll back too.
  expect(() => data.transaction(async () => work())).toThrow('await first')
  expect([findMember(data, 1)?.bio, events]).toEqual([lin.bio, []])

  data.transaction(work)
  expect([findMember(data, 1)?.bio, events]).toEqual(['a', [{ type: 'news' }]])
})

it('finds rows by the values of their columns, converted as drizzle declares them', () => {
  // SQLite has no booleans: the lookup must turn true into 1 before it binds the value.
  expect(openData().rows(members, { banned: true }).map(({ uid }) => uid)).toEqual([8])
})

it('refuses to change or remove rows without a condition', () => {
  const data = openData()
  expect(() => data.remove(members, {})).toThrow('has no value')
  expect(() => data.change(members, { uid: undefined }, { bio: '' })).toThrow('has no value')
})

it.each([
  [{}, { list: [1, 2, 3, 4], page: 1, has_more: 1 }],
  [{ page: '2' }, { list: [5, 6, 7, 8], page: 2, has_more: 1 }],
  [{ page: 3, pagesize: 4 }, { list: [9], page: 3, has_more: 0 }],
  [{ page: -1, pagesize: 9 }, { list: [1, 2, 3, 4, 5, 6, 7, 8, 9], page: 1, has_more: 0 }],
])('pages a list for %j', (params, reply) => {
  // Nine rows at 4 a page unless `pagesize` says otherwise: pages 1 and 2 are full, and page 3
  // holds the last one.
  const query = openData().db.select().from(members).where(lt(members.uid, 10)).orderBy(asc(members.uid))
  const { list, ...rest } = paged({ params }, query, 4)
  expect({ list: list.map(({ uid }) => uid), ...rest }).toMatchObject(reply)
})

it('refuses two handlers for one route, whether its name has "/" or "."', () => {
  expect(() => collect([{ 'a/b': () => 1 }, { 'a.b': () => 2 }])).toThrow('Two handlers')
})
