/*
 * Checks with tables of cases the helpers that decide how a moment is presented: the name beside
 * it, the addresses of its pictures, the size of a single picture and the data handed on when it
 * is shared. The share cases also set the site root on `core`, which has to happen before the
 * call.
 */
import { describe, expect, it } from 'vitest'
import { displayMomentNick } from './names'
import { normalizePics, resolveSingleSize } from './pictures'
import { shareInfoOf } from './shareInfo'
import type { Moment } from './record'
import { core } from '@/core'

// A name wholly in braces gives way to the last four digits of the id, while empty braces stay as
// they are.
it.each([
  [' 陈默 ', 7, '陈默'],
  ['{昵称}', 1234567, '用户4567'],
  ['{小鱼}', '88', '用户88'],
  ['{}', 5, '{}'],
  [undefined, 0, '用户'],
])('%j of member %j is called %j', (nickname, uid, name) => expect(displayMomentNick(nickname, uid)).toBe(name))

it.each([
  [['a.png', ' ', { path: 'b.png' }, { url: '', src: 'c.png' }, 5], ['a.png', 'b.png', 'c.png']],
  ['["a.png","b.png"]', ['a.png', 'b.png']],
  ['[a.png', ['[a.png']],
  ['', []],
  [undefined, []],
])('finds the pictures in %j', (pics, addresses) => expect(normalizePics(pics)).toEqual(addresses))

// The very tall and the very wide picture give up their ratio to stay within the limits. Without a
// size, the default applies.
it.each([
  [1000, 500, 480, 240],
  [500, 2000, 180, 540],
  [2000, 100, 480, 160],
  [0, 0, 420, 315],
])('draws a single picture of %j by %j as %j by %j', (width, height, drawnWidth, drawnHeight) =>
  expect(resolveSingleSize({ width, height })).toEqual({ width: drawnWidth, height: drawnHeight }))

describe('what a shared moment says', () => {
  const moment = { id: 3, nickname: '陈默', content: '', pics: [], vid: 0, poster: '', url: '' } as unknown as Moment
  const pictures = Array.from({ length: 12 }, (_, index) => `${index}.png`)

  it.each([
    ['a long text', { content: `<p>${'雪'.repeat(200)}</p>` }, { title: '雪'.repeat(100), cover: '' }],
    ['no text', {}, { title: '陈默的动态', summary: '来自陈默的精彩分享' }],
    ['no name either', { nickname: '' }, { title: '朋友圈动态', summary: '来自好友的精彩分享' }],
    ['twelve pictures', { pics: pictures }, { cover: '0.png', pics: JSON.stringify(pictures.slice(0, 9)) }],
    ['a video', { vid: 5, poster: 'film.png' }, { cover: 'film.png', pics: '[]' }],
    ['a path', { url: '/m/3' }, { url: 'https://site.example/m/3' }],
    ['a bare path', { url: 'm/3' }, { url: 'https://site.example/m/3' }],
    ['an address', { url: 'HTTPS://b.example/3' }, { url: 'HTTPS://b.example/3' }],
  ])('%s', (_, fields, info) => {
    core.system = { ...core.system, siteroot: 'https://site.example/' }
    // Each case lists just the fields it is about; the others aren't compared.
    expect(shareInfoOf({ ...moment, ...fields })).toMatchObject(info)
  })
})
