/** Masks a text for the server, which knows the key; this hides it from a glance and protects nothing. */
export function desensitize(text: string, key: string): string {
  if (!key)
    return encodeURIComponent(text)
  let masked = ''
  for (let i = 0; i < text.length; i++)
    masked += String.fromCharCode(text.charCodeAt(i) ^ key.charCodeAt(i % key.length))
  return encodeURIComponent(masked)
}
