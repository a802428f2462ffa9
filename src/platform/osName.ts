type OsName = 'ios' | 'android' | 'windows' | 'macos' | 'linux'

export function osName(): OsName {
  const agent = navigator.userAgent
  // iPads identify as Macs, but no Mac has a touch screen.
  if (/iPhone|iPad|iPod/.test(agent) || (/Macintosh/.test(agent) && navigator.maxTouchPoints > 1))
    return 'ios'
  if (/Android/.test(agent))
    return 'android'
  return /Windows/.test(agent) ? 'windows' : /Macintosh/.test(agent) ? 'macos' : 'linux'
}
