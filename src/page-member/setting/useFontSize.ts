/*
 * Saves a text size on the server and then has the core confirm it. `choose` handles the cases
 * that need no request, and `save` does the rest within the same exclusive run.
 */
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { useRootStore, type TextSize } from '@/store/root'
import { submit } from './submit'

const notSaved = '保存失败，请重试'

export function useFontSize() {
  const store = useRootStore()
  const { busy: fontSizeSubmitting, runExclusive } = useBusy()

  const choose = (size: TextSize) => runExclusive(async () => {
    if (core.isFontSizeMigrating()) {
      core.toast('正在同步字体设置，请稍候')
      return
    }
    const saved = core.userset.text_size
    // Skipped only if the size is both shown and saved. If the two differ, choosing either one
    // still posts it.
    if (size === store.textSize && size === saved)
      return
    if (saved === undefined) {
      core.toast('服务端版本暂不支持保存字体大小')
      return
    }
    await save(size)
  })

  async function save(size: TextSize) {
    const reply = await submit('member/setting', { setkey: 'text_size', setvalue: size, savespset: 'true' }, '网络连接失败，字体大小未保存')
    if (!core.isSuccess(reply))
      core.report(reply || { message: notSaved, type: 'error', redirect: '' })
    else if (core.confirmFontSizePreference(size))
      core.toast(String(reply.message || '设置成功！'), undefined, 'success')
    else
      core.toast(notSaved)
  }

  return { fontSizeSubmitting, choose }
}
