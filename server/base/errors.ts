/** What the database or the disk calls an error, such as "SQLITE_BUSY" or "ENOSPC"; empty for errors of our own. */
export function codeOf(error: unknown): string {
  if (!(error instanceof Error))
    return ''
  return 'code' in error && typeof error.code === 'string' ? error.code : codeOf(error.cause)
}

const DISK_FULL = '服务器存储空间已满，暂时无法保存'

const errorMessages: Record<string, string> = { SQLITE_BUSY: '服务器正忙，请稍后再试', SQLITE_FULL: DISK_FULL, ENOSPC: DISK_FULL }

/** What a member hears of it. */
export const errorMessageFor = (error: unknown) => errorMessages[codeOf(error)] ?? '服务器开小差了，请稍后再试'

/** Runs what nobody waits for: its error is logged, and whatever comes after it goes on. */
export function logErrors(name: string, work: () => void) {
  try {
    work()
  }
  catch (error) {
    console.error(`${name} failed`, error)
  }
}
