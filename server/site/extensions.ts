/**
 * What other installations don't know. The app does without it, so whatever joins here may only make something
 * better. The accent "strict" leaves it out.
 */
export const extensions: Record<'routes' | 'events' | 'fields', string[]> = {
  routes: [],
  events: ['follow'],
  fields: ['iceServers', 'invited_uids', 'quotemid'],
}
