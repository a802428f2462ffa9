/**
 * Routes, events and fields that only this server has. The app also works without them on other installations. The
 * dialect "strict" leaves them out.
 */
export const extensions: Record<'routes' | 'events' | 'fields', string[]> = {
  routes: [],
  events: ['follow'],
  fields: ['iceServers', 'invited_uids', 'quotemid'],
}
