/*
 * Checks when a page with unsaved input asks before it is left, and what becomes of a form that is
 * left while it is being sent. Most tests share one page whose draft is `form`; they go back,
 * answer the question through `ui.modal` and look at whether `core.back` was called. The last test
 * mounts a real page stack, since there the form has to come back with its input.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { h, reactive, ref } from 'vue'
import { core } from '@/core'
import { goBack, openPage, registerPages, topPage } from '@/platform/pages'
import PageStack from '@/platform/PageStack.vue'
import { openTestPage } from '@/platform/testing'
import { hideToast, ui } from '@/platform/ui'
import { useUnsaved } from './useUnsaved'

const form = reactive({ text: '' })
let unsaved: ReturnType<typeof useUnsaved>
let back: MockInstance<typeof core.back>

enableAutoUnmount(afterEach)
beforeEach(async () => {
  form.text = ''
  back = vi.spyOn(core, 'back').mockResolvedValue(true)
  await openTestPage({
    setup() {
      unsaved = useUnsaved(() => form)
      return () => null
    },
  })
})

/**
 * `goBack` resolves while the question is still open, because the page's listener starts `leave`
 * without waiting for it.
 */
async function answer(confirmed: boolean, title = '放弃编辑？') {
  await goBack()
  await settle(confirmed, title)
}

async function settle(confirmed: boolean, title: string) {
  await vi.waitFor(() => expect(ui.modal?.title).toBe(title))
  ui.modal?.settle({ confirmed, text: '' })
  await vi.waitFor(() => expect(ui.modal).toBeUndefined())
}

it('asks for confirmation before going back discards the input', async () => {
  form.text = '写了'
  await answer(false)
  expect(back).not.toHaveBeenCalled()
  await answer(true)
  await vi.waitFor(() => expect(back).toHaveBeenCalledTimes(1))
})

it('doesn\'t ask about initial or saved content', async () => {
  form.text = '来自服务器'
  unsaved.markSaved()
  await goBack()
  expect([ui.modal, unsaved.isChanged()]).toEqual([undefined, false])
  form.text = '改了'
  unsaved.finish('已保存')
  await goBack()
  expect(ui.modal).toBeUndefined()
})

it('says that a form is being sent, but only as long as that holds for all that was written', async () => {
  form.text = '发送中'
  let end = () => {}
  const sending = unsaved.runExclusive(() => new Promise<void>(resolve => end = resolve))
  await answer(false, '正在提交')
  // Sending covers only the text noted at the start of `runExclusive`, so other text brings the
  // usual question. The comparison is by content: writing the old text again counts as being sent.
  form.text = '发送后又写'
  await answer(false)
  form.text = '发送中'
  await goBack()
  await vi.waitFor(() => expect(ui.modal?.title).toBe('正在提交'))
  // Sending ends while the question is open. The confirmation then no longer suffices, and the
  // second question follows.
  end()
  await sending
  // The text is still unsaved, so leaving would lose it.
  await settle(true, '正在提交')
  await settle(false, '放弃编辑？')
  expect(back).not.toHaveBeenCalled()
})

it('closes no other page when the answer has closed its own during the question', async () => {
  form.text = '发送中'
  // This never ends, so the confirmation counts, and only the check that the page is still on top
  // prevents `core.back`.
  void unsaved.runExclusive(() => new Promise<void>(() => {}))
  await goBack()
  await openPage('/pages/index/index', 'replace')
  await settle(true, '正在提交')
  expect(back).not.toHaveBeenCalled()
})

const answers = {
  refused: (page?: number) => core.toast('有敏感词', undefined, 'error', undefined, page),
  accepted: () => unsaved.markSaved(),
}
const failure = '「写信」提交失败，内容已保留，重新打开后可再次提交：有敏感词'

// The input returns only after a refusal, for the same member and the same form. `next` is listed
// in `linkQuery` and doesn't make it another form, but a different `to` does. Each row has its own
// number, so a form kept by one row doesn't match the query of the next.
it.each([
  [1, 'refused', { to: 1 }, 1, '你好', failure],
  [2, 'refused', { to: 2, next: 'home' }, 1, '你好', failure],
  [3, 'refused', { to: 9 }, 1, '', failure],
  [4, 'refused', { to: 4 }, 2, '', failure],
  [5, 'accepted', { to: 5 }, 1, '', undefined],
] as const)('after the member has left form %i and it is %s, %o opened by member %i shows "%s"', async (to, answer, query, uid, shown, notice) => {
  const signIn = (uid: number) => { core.userinfo = { ...core.userinfo, uid } }
  // The text lives in `setup`, so a newly created page starts empty; "你好" can only appear if the
  // page that was left returns.
  const letter = {
    setup() {
      const text = ref('')
      unsaved = useUnsaved(() => text.value)
      return () => h('input', { value: text.value, onInput: (event: Event) => { text.value = (event.target as HTMLInputElement).value } })
    },
  }
  registerPages(
    [{ path: 'home' }, { path: 'letter', title: '写信', linkQuery: ['next'] }],
    { '/src/home.vue': async () => ({ default: () => null }), '/src/letter.vue': async () => ({ default: letter }) },
    { home: 'home', defaultTitle: '' },
  )
  // The form opens before its member is known. `runExclusive` notes the owner again, by then
  // member 1.
  signIn(0)
  const stack = mount(PageStack)
  await openPage('/home', 'relaunch')
  await openPage('/letter', 'push', { to })
  const page = topPage()?.id
  await stack.get('.page-top input').setValue('你好')
  hideToast()
  signIn(1)
  let end = () => {}
  const sending = unsaved.runExclusive(() => new Promise<void>(resolve => end = resolve)).then(() => answers[answer](page))
  await openPage('/home', 'relaunch')
  end()
  await sending
  // The notice is shown from a timer that starts once sending has ended, so that the page can
  // handle the answer first.
  await new Promise(resolve => setTimeout(resolve))
  expect(ui.toast?.text).toBe(notice)

  signIn(uid)
  await openPage('/letter', 'push', query)
  expect(stack.get<HTMLInputElement>('.page-top input').element.value).toBe(shown)
})
