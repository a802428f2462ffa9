import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import { usePage } from '@/platform/pages'

/** Shows a success message and closes the page, unless the member has left it meanwhile. */
export function useFinish() {
  const { page } = usePage()
  return (text: string, redirect = 'back') => core.toast(text, redirect, 'success', inPlace, page.id)
}
