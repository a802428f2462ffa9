import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { openPage, pageStack, registerPages } from '@/platform/pages'
import { login, logout } from './session'

vi.mock('@/platform/http', () => ({ request: async () => ({ status: 200, data: {}, headers: new Headers() }), uploadFile: vi.fn() }))

const member = (uid: number) => ({ uid, groupid: 1, avatar: '', token: `t${uid}` })

it('closes what a member had open when another one signs in', async () => {
  const paths = ['pages/index/index', 'page-credit/index', 'pages/auth/index']
  registerPages(paths.map(path => ({ path })), Object.fromEntries(paths.map(path => [`/src/${path}.vue`, async () => ({ default: {} })])), { home: 'pages/index/index', defaultTitle: '' })
  setActivePinia(createPinia())
  const open = () => pageStack.value.map(page => page.path)

  login(member(7))
  for (const path of paths)
    await openPage(`/${path}`)
  logout()
  login(member(7))
  await openPage('/pages/auth/index', 'replace')
  expect(open()).toEqual(paths)

  logout()
  login(member(9))
  await vi.waitFor(() => expect(open()).toEqual(['pages/index/index', 'pages/auth/index']))
})
