import { isOnLocalhost } from './localServer'
import { shell } from './shell'

/** The user record of a provider; pages send it to the server unchanged. */
export type ProviderUser = Record<string, unknown>

/** Sign-in with outside accounts. The methods reject when the member refuses, with the reason as the message. */
export interface ProviderService {
  /** such as "weixin", "qq", "sinaweibo" */
  list: () => Promise<string[]>
  /** Authorises the app; WeChat also gives a login code that works once. */
  signIn: (provider: string) => Promise<{ code?: string }>
  /** only after `signIn` with the provider */
  userInfo: (provider: string) => Promise<ProviderUser>
  /** Asks the user for the WeChat profile, telling why. */
  userProfile: (reason: string) => Promise<ProviderUser>
}

/** The service of the native shell. In a browser there is only the simulation beside the local server. */
async function service(): Promise<ProviderService | undefined> {
  const own = shell().providers
  if (own || !isOnLocalhost())
    return own
  return (await import('./simulatedProviders')).simulatedProviders
}

async function offered(): Promise<ProviderService> {
  const found = await service()
  if (!found)
    throw new Error('当前环境不支持')
  return found
}

/** The outside accounts that this phone can sign in with, such as "weixin". */
export async function providers(): Promise<string[]> {
  try {
    return await (await service())?.list() ?? []
  }
  catch {
    return []
  }
}

export const signInWithProvider = async (provider: string) => (await offered()).signIn(provider)
export const providerUserInfo = async (provider: string) => (await offered()).userInfo(provider)
export const weixinProfile = async (reason: string) => (await offered()).userProfile(reason)
