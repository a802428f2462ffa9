import { type ModalOptions, showModal } from './ui'

/**
 * Browsers allow some actions only shortly after a touch, and a long download takes longer than that. Then the member
 * is asked for another touch. False when they cancel.
 */
export async function ensureUserActivation(question: ModalOptions): Promise<boolean> {
  return navigator.userActivation?.isActive !== false || (await showModal(question)).confirmed
}
