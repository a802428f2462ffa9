/**
 * The code of an error of the database or the file system, such as "SQLITE_BUSY" or "ENOSPC"; empty for other errors.
 */
export function codeOf(error: unknown): string {
  if (!(error instanceof Error))
    return ''
  return 'code' in error && typeof error.code === 'string' ? error.code : codeOf(error.cause)
}

const DISK_FULL = '服务器存储空间已满，暂时无法保存'

const errorMessages: Record<string, string> = { SQLITE_BUSY: '服务器正忙，请稍后再试', SQLITE_FULL: DISK_FULL, ENOSPC: DISK_FULL }

/** The text that members see when a request fails. */
export const errorMessageFor = (error: unknown) => errorMessages[codeOf(error)] ?? '服务器开小差了，请稍后再试'

/** Logs an error of `work` instead of throwing it. */
export function logErrors(name: string, work: () => void) {
  try {
    work()
  }
  catch (error) {
    console.error(`${name} failed`, error)
  }
}
