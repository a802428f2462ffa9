import { storage } from '@/platform/storage'

/**
 * The addresses of the legal documents. Their names are swapped: `agreement` is the privacy policy, `privacy` the user
 * agreement.
 */
export interface SignInDocuments {
  agreement: string
  privacy: string
}

const DOCUMENTS_KEY = 'VelmoraAgreement'

/** Stores the addresses for pages that show the documents later. */
export function keepDocuments({ agreement, privacy }: SignInDocuments): void {
  storage.set(DOCUMENTS_KEY, { agreement, privacy })
}

export const keptDocuments = (): SignInDocuments | undefined => storage.get<SignInDocuments>(DOCUMENTS_KEY)
