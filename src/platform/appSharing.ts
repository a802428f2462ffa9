import { isOnLocalhost } from './localServer'
import { shell } from './shell'

export interface SharedPage {
  title: string
  link: string
  picture: string
  summary: string
}

export interface MiniProgram {
  id: string
  path: string
  webUrl: string
}

/** Other apps that take what members share. Each call rejects when the app refuses or the member changes their mind. */
export interface SharingService {
  /** such as "weixin", "qq", "sinaweibo" */
  list: () => Promise<string[]>
  /** into a chat, or into the member's own timeline there; a text stands alone */
  share: (provider: string, scene: 'session' | 'timeline', content: SharedPage | string) => Promise<void>
  /** only "weixin" has them */
  openMiniProgram: (program: MiniProgram) => Promise<void>
}

/** A native shell brings the service along; a browser has none, unless the local server stands in. */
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

export const shareThrough: SharingService['share'] = async (...what) => {
  const found = await service()
  if (!found)
    throw new Error('No app to share with')
  await found.share(...what)
}

/** False when this phone has no WeChat to open it; rejects when WeChat doesn't. */
export async function openMiniProgram(program: MiniProgram): Promise<boolean> {
  if (!(await shareProviders()).includes('weixin'))
    return false
  await (await service())?.openMiniProgram(program)
  return true
}
