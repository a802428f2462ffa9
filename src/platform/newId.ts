/** A random unique id. `crypto.randomUUID` isn't available on insecure pages. */
export function newId(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('')
}
