import { newId } from '@/platform/newId'

/**
 * For what mustn't be done twice. The server may have done what nobody has answered yet: asked again in the same
 * words, it is the same request.
 */
export function unansweredRequest() {
  let asked = ''
  let requestid = ''

  return {
    idFor(question: unknown): string {
      const words = JSON.stringify(question)
      if (asked !== words) {
        asked = words
        requestid = newId()
      }
      return requestid
    },
    answered() {
      asked = ''
    },
  }
}
