/** Obfuscates a text with a key that the server knows. This only hides it from view and is no encryption. */
export function desensitize(text: string, key: string): string {
  if (!key)
    return encodeURIComponent(text)
  let masked = ''
  for (let i = 0; i < text.length; i++)
    masked += String.fromCharCode(text.charCodeAt(i) ^ key.charCodeAt(i % key.length))
  return encodeURIComponent(masked)
}
