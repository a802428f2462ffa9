/** The read mark of the member's own message; empty for no mark. */
export function readMark(dialogtype: string, isread: number): string {
  if (dialogtype === 'group')
    return isread > 0 ? `${isread}人已读` : ''
  return dialogtype === 'normal' && !isread ? '未读' : ''
}
