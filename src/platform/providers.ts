/** The outside accounts that this phone can sign in with, such as "weixin"; a browser has none. */
export async function providers(): Promise<string[]> {
  return []
}
