/**
 * Routes, events, fields and parameters that only this server knows. The app also works without them on other
 * installations. The dialect "strict" leaves them out.
 */
export const extensions: Record<'routes' | 'events' | 'fields' | 'params', string[]> = {
  routes: [],
  events: ['follow'],
  fields: ['iceServers', 'invited_uids', 'quotemid'],
  params: ['requestid'],
}
