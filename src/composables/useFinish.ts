import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import { usePage } from '@/platform/pages'

/** Tells that what was done here has worked, and closes the page; a member who has gone on meanwhile stays where they are. */
export function useFinish() {
  const { page } = usePage()
  return (text: string, redirect = 'back') => core.toast(text, redirect, 'success', inPlace, page.id)
}
