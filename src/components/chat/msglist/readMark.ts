/** The mark on a member's own message; empty where there is nothing to say. */
export function readMark(dialogtype: string, isread: number): string {
  if (dialogtype === 'group')
    return isread > 0 ? `${isread}人已读` : ''
  return dialogtype === 'normal' && !isread ? '未读' : ''
}
