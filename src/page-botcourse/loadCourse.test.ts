/*
 * Checks that loadCourse tells a course, bare or inside a message, from a refusal and from answers
 * that hold neither.
 */
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { loadCourse } from './loadCourse'

const course = { title: '春夜', cover: '' }
const refusal = { type: 'error', message: '课程不存在' }

// The last four replies must give undefined, as none of them holds a course or a message to show.
it.each([
  ['a course', course, course],
  ['a course in a message', { type: 'success', message: course }, course],
  ['a refusal', refusal, refusal],
  ['null', null, undefined],
  ['0', 0, undefined],
  ['an empty list', [], undefined],
  ['a success without a course', { type: 'success' }, undefined],
])('reads %s', async (_, reply, expected) => {
  vi.spyOn(core, 'get').mockResolvedValue(reply)
  expect(await loadCourse(1)).toEqual(expected)
})
