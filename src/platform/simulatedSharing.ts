/*
 * Sharing and opening a mini program both end in one dialog: confirming resolves the promise,
 * declining rejects it.
 */
import type { SharingService } from './appSharing'
import { showModal } from './ui'

const names: Record<string, string> = { weixin: '微信', qq: 'QQ', sinaweibo: '微博' }

async function ask(title: string, content: string, confirmText: string) {
  const { confirmed } = await showModal({ title: `${title}（模拟）`, content, confirmText })
  if (!confirmed)
    throw new Error('用户取消')
}

/** Instead of the other app, a dialog lets the member choose the result. */
export const simulatedSharing: SharingService = {
  list: async () => Object.keys(names),
  // With "weixin" and "timeline" the title starts with 微信朋友圈. Plain text is shown as it is, other
  // content as title and link on two lines.
  share: (provider, scene, content) =>
    ask(`${names[provider]}${scene === 'timeline' ? '朋友圈' : ''}`, typeof content === 'string' ? content : `${content.title}\n${content.link}`, '发送'),
  openMiniProgram: ({ id, path }) => ask('微信小程序', `${id}\n${path}`, '打开'),
}
