import { CallFailed } from '@/core/callFailed'
import { reloadAfterFailure } from '@/core/requestOrigin'

/**
 * Waits for the answer to a change. Without one the server may have made it all the same, so `reload` shows the member
 * what holds now.
 */
export async function changeOrReload<Reply>(change: Promise<Reply>, reload: () => unknown): Promise<Reply> {
  try {
    return await change
  }
  catch (error) {
    if (error instanceof CallFailed && error.reason !== 'session')
      reloadAfterFailure(reload)
    throw error
  }
}
