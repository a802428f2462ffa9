/*
 * Checks that a long list by letters draws placeholders until its rows are known, and mounts few
 * of its 5002 rows.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick, shallowRef } from 'vue'
import LetterList from '../LetterList.vue'

it('shows placeholders for rows that are still loading, and renders only rows near the screen', async () => {
  const known = shallowRef<Record<string, { id: number }>>({ A0: { id: 7 } })
  // `at` reads the ref on each call, so rendering depends on it. Keys join letter and index: "B0"
  // is the third row, after two of A.
  const rowsOf = (letter: string, length: number) => ({ letter, list: { length, at: (index: number) => known.value[letter + index] } })
  const list = mount(LetterList<{ id: number }>, {
    props: { groups: [rowsOf('A', 2), rowsOf('B', 5000)], rowKey: row => row.id },
    slots: { default: ({ row }: { row: { id: number } }) => `friend ${row.id}`, waiting: () => '…' },
  })
  const texts = () => list.findAll('.row').map(row => row.text())
  expect(texts().slice(0, 3)).toEqual(['friend 7', '…', '…'])
  expect(texts().length).toBeLessThan(60)

  // A new object is needed, because a shallow ref doesn't notice changes inside the old one.
  known.value = { ...known.value, B0: { id: 8 } }
  await nextTick()
  expect(texts().slice(0, 3)).toEqual(['friend 7', '…', 'friend 8'])
})
