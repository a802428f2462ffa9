import { usePage } from '@/platform/pages'

/** The bottom bar, if the page was opened as one of its tabs. `curValue` is the address that identifies the tab. */
export function useOwnTab(route: string) {
  const { id, showBar = '', nativeurl = route } = usePage().page.query
  return {
    hasBar: Number(showBar) > 0,
    curValue: showBar ? `${nativeurl}${id ? '&' : '?'}showBar=${showBar}` : nativeurl,
  }
}
