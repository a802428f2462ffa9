import { usePage } from '@/platform/pages'

/** Whether the page was opened as a tab, and the address by which the bottom bar knows it. */
export function useOwnTab(route: string) {
  const { id, showBar = '', nativeurl = route } = usePage().page.query
  return {
    hasBar: Number(showBar) > 0,
    curValue: showBar ? `${nativeurl}${id ? '&' : '?'}showBar=${showBar}` : nativeurl,
  }
}
