/*
 * Each test mounts a bare page with a query and checks what useHomeQuery does with it: which group
 * it opens, naming which inviter and source, and when it asks for a sign-in. Storage and core are
 * shared, so both are reset before each test. Time is faked because the prompt comes after a
 * delay.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { registerLoginConfirmModal, type LoginConfirmRequest } from '@/core/loginPrompt'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { useHomeQuery } from './useHomeQuery'

vi.mock('@/platform/launch', async original => ({ ...await original<object>(), launchTarget: () => ({ path: 'page-member/index', query: { uid: '7' } }) }))

const requested: LoginConfirmRequest[] = []
registerLoginConfirmModal(request => requested.push(request))

async function open(query: Record<string, unknown>) {
  // Unmounting doesn't cancel a pending prompt, as its timer isn't tied to the component.
  const wrapper = await openTestPage({ setup: () => (useHomeQuery(), () => null) }, query)
  wrapper.unmount()
}

beforeEach(() => {
  vi.useFakeTimers()
  storage.clear()
  requested.length = 0
  core.agentid = 0
  // The query is then handled during loading, without waiting for a watcher.
  core.inited = true
  core.userinfo = { ...core.userinfo, uid: 0 }
  vi.spyOn(core, 'navito').mockReturnValue(undefined)
})

// Also removes timers of prompts that a test hasn't awaited.
afterEach(() => { vi.useRealTimers() })

// " SCAN " is trimmed and lowercased; "qr" is neither "link" nor "scan", so the stored source
// decides, or else "link".
it.each([
  ['a scanned code', { invite_uid: 3, invite_source: ' SCAN ' }, '', 3, 'scan'],
  ['an unknown source, after an earlier scan', { fromuid: 4, invite_source: 'qr' }, 'scan', 4, 'scan'],
  ['an unknown source', { invite_source: 'qr' }, '', 0, 'link'],
])('opens the group of an invitation by %s', async (_, query, stored, inviter, source) => {
  storage.set('redirect_group_invite_source', stored)
  await open({ gid: 5, ...query })
  expect(core.navito).toHaveBeenCalledWith('group/detail', { gid: 5, fromuid: inviter, invite_uid: inviter, invite_source: source })
})

it('asks an invited visitor once to sign in before the linked page, but never a member', async () => {
  core.userinfo = { ...core.userinfo, uid: 7 }
  await open({ fromuid: 12 })
  core.userinfo = { ...core.userinfo, uid: 0 }
  // The first of these visits removes the flag before its delay of 120 ms, so the second finds
  // none.
  await open({})
  await open({})
  await vi.advanceTimersByTimeAsync(1000)
  expect(requested).toHaveLength(1)
  expect(requested[0]?.authNav).toMatchObject({ fromuid: 12, rd: encodeURIComponent('/page-member/index?uid=7') })
  expect(storage.get('launch_require_login_prompt')).toBeUndefined()
})
