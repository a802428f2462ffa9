import { isOnLocalhost } from './localServer'
import { shell } from './shell'

interface SharedPage {
  title: string
  link: string
  picture: string
  summary: string
}

interface MiniProgram {
  id: string
  path: string
  webUrl: string
}

/** Sharing with other apps. Each call rejects when the app refuses or the member cancels. */
export interface SharingService {
  /** such as "weixin", "qq", "sinaweibo" */
  list: () => Promise<string[]>
  /** shares into a chat or into the member's own timeline; the content is a page or a text */
  share: (provider: string, scene: 'session' | 'timeline', content: SharedPage | string) => Promise<void>
  /** only supported by "weixin" */
  openMiniProgram: (program: MiniProgram) => Promise<void>
}

/** The service of the native shell. In a browser there is only the simulation beside the local server. */
async function service(): Promise<SharingService | undefined> {
  const own = shell().sharing
  if (own || !isOnLocalhost())
    return own
  return (await import('./simulatedSharing')).simulatedSharing
}

export async function shareProviders(): Promise<string[]> {
  try {
    return await (await service())?.list() ?? []
  }
  catch {
    return []
  }
}

export const shareThrough: SharingService['share'] = async (...args) => {
  const found = await service()
  if (!found)
    throw new Error('No app to share with')
  await found.share(...args)
}

/** Opens a WeChat mini program. False when this phone has no WeChat; rejects when WeChat fails to open it. */
export async function openMiniProgram(program: MiniProgram): Promise<boolean> {
  if (!(await shareProviders()).includes('weixin'))
    return false
  await (await service())?.openMiniProgram(program)
  return true
}
