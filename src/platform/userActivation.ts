import { type ModalOptions, showModal } from './ui'

/**
 * Browsers do some things only soon after a touch, and a long download outlasts that: then the member is asked for
 * another one. False when they change their mind.
 */
export async function ensureUserActivation(question: ModalOptions): Promise<boolean> {
  return navigator.userActivation?.isActive !== false || (await showModal(question)).confirmed
}
