import { storage } from '@/platform/storage'

/** The addresses of what members agree to. They cross their names: `agreement` is the privacy policy, `privacy` the user agreement. */
export interface SignInDocuments {
  agreement: string
  privacy: string
}

const key = 'VelmoraAgreement'

/** For the pages that show them later. */
export function keepDocuments({ agreement, privacy }: SignInDocuments): void {
  storage.set(key, { agreement, privacy })
}

export const keptDocuments = (): SignInDocuments | undefined => storage.get<SignInDocuments>(key)
