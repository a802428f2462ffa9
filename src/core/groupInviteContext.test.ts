/*
 * Two tables of input and expected invitation, the latter in the order group, referrer, credited
 * member, source. The first reads links alone. The second resolves page options, which may also
 * hold a scene or the link of a scanned code, so it passes in the real scene parser.
 */
import { describe, expect, it } from 'vitest'
import { parseMiniProgramScene } from './codes/scene'
import { extractGroupShareParams, resolveGroupInviteContext } from './groupInviteContext'

describe('an invitation', () => {
  // In the first row the query behind "#/" is used, so the referrer is 7 and not 9. Ids that are
  // not positive integers count as missing, which lets `cid` 9 stand in for the unreadable `gid`.
  it.each([
    ['a link of the web build', 'https://a.b/?fromuid=9#/pages/group/detail?gid=12&fromuid=7', [12, 7, 0, 'link']],
    ['a route', '/page-group/detail?cid=9&invite_uid=4&invite_source=SCAN', [9, 0, 4, 'scan']],
    ['an unknown source', 'x?gid=1&invite_source=qr', [1, 0, 0, 'link']],
    ['an unreadable id before a good one', 'x?gid=abc&cid=9', [9, 0, 0, 'link']],
    ['a negative id', 'x?gid=-3', [0, 0, 0, 'link']],
    ['a longer name', 'x?xgid=5', [0, 0, 0, 'link']],
    ['an id twice', 'x?gid=5&gid=6', [5, 0, 0, 'link']],
    ['a broken escape', 'x?gid=%E0%A4%A', [0, 0, 0, 'link']],
    ['nothing', undefined, [0, 0, 0, 'link']],
  ])('is read from a link: %s', (_, link, [gid, fromuid, invite_uid, invite_source]) => {
    expect(extractGroupShareParams(link)).toEqual({ gid, fromuid, invite_uid, invite_source })
  })

  // Encoded as a whole, because the resolver decodes `q` once before it reads the link.
  const q = encodeURIComponent('https://a.b/#/pages/group/detail?gid=3&invite_uid=5')

  // Each field is resolved separately: with `gid` 8 and scene "g99f1" the group is 8, but the
  // referrer 1 comes from the scene. The scene's own group 99 still makes the source "scan",
  // whereas "f34" names no group and stays "link". A missing inviter is filled from the referrer
  // and the other way round.
  it.each([
    ['a chat\'s own query', { cid: '15', type: 'group' }, [15, 0, 0, 'link']],
    ['the id of another conversation', { cid: '15' }, [0, 0, 0, 'link']],
    ['a scene', { scene: 'g12f34' }, [12, 34, 34, 'scan']],
    ['the scene of a nested query', { query: { scene: 'g12f34' } }, [12, 34, 34, 'scan']],
    ['a scene without a group', { scene: 'f34' }, [0, 34, 34, 'link']],
    ['a group beside a scene', { gid: 8, scene: 'g99f1' }, [8, 1, 1, 'scan']],
    ['a source that is named', { gid: 8, scene: 'g99f1', invite_source: 'link' }, [8, 1, 1, 'link']],
    ['only who led here', { gid: 1, fromuid: 5 }, [1, 5, 5, 'link']],
    ['inviter and referrer', { gid: 1, invite_uid: 6, fromuid: 5 }, [1, 5, 6, 'link']],
    ['the link of a code', { q }, [3, 5, 5, 'scan']],
    ['a scene beside the link of a code', { q, scene: 'g12f34' }, [12, 34, 34, 'scan']],
  ])('opens a page: %s', (_, options, [gid, fromuid, invite_uid, invite_source]) => {
    expect(resolveGroupInviteContext(options, parseMiniProgramScene)).toEqual({ gid, fromuid, invite_uid, invite_source })
  })
})
