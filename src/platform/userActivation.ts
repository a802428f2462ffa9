import { type ModalOptions, showModal } from './ui'

/** Whether the member has just touched the screen. Older browsers don't tell, so there it is assumed. */
export function hasUserActivation(): boolean {
  // eslint-disable-next-line compat/compat -- used only where it exists
  return navigator.userActivation?.isActive ?? true
}

/**
 * Browsers allow some actions only shortly after a touch, and a long download takes longer than that. Then the member
 * is asked for another touch. False when they cancel.
 */
export async function ensureUserActivation(question: ModalOptions): Promise<boolean> {
  return hasUserActivation() || (await showModal(question)).confirmed
}
