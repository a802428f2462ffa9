/*
 * Checks what decides a row's index letter and that groups come out alphabetically, with '#' last.
 */
import { expect, it } from 'vitest'
import { regroupByLetter } from './contactLetters'

it('groups rows by the letter of their group, their own letter or their name', () => {
  const bob = { remark: 'bob' }
  const alice = { nickname: '  alice' }
  const li = { remark: '', nickname: '李' }
  expect(regroupByLetter([{ letter: '', list: [bob, li, alice] }])).toEqual([
    { letter: 'A', list: [alice] },
    { letter: 'B', list: [bob] },
    { letter: '#', list: [li] },
  ])
  // The group's letter outranks the name, so '李' lands under B too.
  expect(regroupByLetter([{ letter: 'b', list: [alice, li] }])).toEqual([{ letter: 'B', list: [alice, li] }])
  // '{' is no index letter and ends up under '#'.
  expect(regroupByLetter([{ letter: '', list: [{ ...li, letter: 'L' }, { ...li, letter: '{' }] }]).map(({ letter }) => letter)).toEqual(['L', '#'])
})
