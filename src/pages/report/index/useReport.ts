/*
 * Keeps the state of a form for reporting content: a reason, a description and pictures as
 * evidence. Opening the page stores the type and id of the target, which both the request for the
 * form and the final post use. Submitting checks the input, asks for confirmation and posts;
 * success ends the form, while another reply is reported and leaves the input in place.
 */
import { reactive } from 'vue'
import { usePictures } from '@/components/forms/PictureGrid/usePictures'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { ReportForm } from './report.dto'

export const MAX_PICTURES = 9
/** characters */
const MIN_DESCRIPTION = 5

export function useReport() {
  // Reads `target` when the request is made, so `onLoad` has to set it before it calls `load`.
  const { data, failed, load } = usePageData(() => core.get<ReportForm>('report', target))
  const post = idempotentPost()
  const postdata = reactive({ reason: '', description: '' })
  const evidence = usePictures({ most: MAX_PICTURES })
  const pictures = { ...evidence, remove: removePicture }
  const unsaved = useUnsaved(() => [postdata.description.trim(), evidence.pictures.value.length])
  const { busy, runExclusive } = unsaved
  let target = { type: '', id: '' }

  onLoad(({ type = '', id = '' }) => {
    target = { type, id }
    if (!type)
      core.toast('无效的举报类型', 'back')
    else if (!id)
      core.toast('无效的举报内容', 'back')
    else
      void load()
  })

  async function removePicture(id: number) {
    if (await core.confirm('删除后不可恢复', '确定要删除？'))
      evidence.remove(id)
  }

  function validationError(): string | undefined {
    // Spaces at the ends don't count: "  ab " has 2 characters and is too short.
    const { length } = postdata.description.trim()
    if (!postdata.reason)
      return '请选择投诉原因！'
    if (!length)
      return '请输入投诉说明！'
    if (length < MIN_DESCRIPTION)
      return `投诉说明至少需要 ${MIN_DESCRIPTION} 个字`
    if (!evidence.pictures.value.length)
      return '请至少上传 1 张证据图片'
    if (!evidence.stored.value)
      return '还有图片没有上传，请稍候或重试'
  }

  async function submit() {
    const text = validationError()
    if (text) {
      core.toast(text)
      return
    }
    const warning = '举报信息一经查实对方将受到严厉惩罚，如举报内容不实，您可能会受到警告或处罚。'
    // `busy` is checked first, so that a tap during a running post doesn't open another
    // confirmation.
    if (busy.value || !await core.confirm(warning, `确定要举报该${data.value?.typeName}?`))
      return
    await runExclusive(send)
  }

  async function send() {
    const pics = evidence.stored.value?.map(({ path }) => path)
    const reply = await post<{ type?: string, message?: string, redirect?: string }>('report/post', { ...postdata, pics, ...target })
    const { type, message, redirect } = reply
    // A reply without a type counts as success, too.
    if (!type || type === 'success')
      unsaved.finish(message || '举报信息已提交', redirect || 'back')
    else
      core.report(reply)
  }

  return { data, failed, load, postdata, pictures, busy, submit }
}
