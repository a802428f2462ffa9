import { CallFailed } from '@/core/callFailed'
import { get } from '@/core/calls'
import { isServerReply } from '@/core/replies'
import { ContactsValidationError } from './format'
import type { ContactsManifest, ContactsRefusal, ContactsWindow } from './record'
import { ContactsRequestCancelledError } from './scheduler'

/** milliseconds before a question is asked again that didn't get through */
const pauses = [200, 500, 1000]

/** Tells the member nothing: the list itself shows what is missing. */
export async function ask(route: 'manifest' | 'window', data: Record<string, unknown>, signal: AbortSignal, repeats = 0): Promise<unknown> {
  try {
    const reply = await get<ContactsManifest | ContactsWindow | ContactsRefusal>(`friend/contacts_${route}`, data, { quiet: true, signal })
    if (isServerReply(reply))
      throw new ContactsValidationError('contacts_server_envelope')
    return reply
  }
  catch (error) {
    const pause = pauses[repeats]
    if (pause === undefined || !(error instanceof CallFailed) || error.reason !== 'network')
      throw error
    await new Promise(resolve => setTimeout(resolve, pause))
    return ask(route, data, signal, repeats + 1)
  }
}

/** Failures of the network show in the list, and what was cancelled is missed by nobody. */
export function note(error: unknown): undefined {
  if (error instanceof ContactsValidationError)
    console.warn('The server\'s contact directory can\'t be used:', error.code)
  else if (!(error instanceof CallFailed || error instanceof ContactsRequestCancelledError))
    throw error
}
