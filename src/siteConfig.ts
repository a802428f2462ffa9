const env = import.meta.env

/** The settings that are built into the app; an installation sets its own through the build's environment. */
export const siteConfig = {
  pageTitle: 'Orvane',
  uniacid: Number(env.VITE_UNIACID) || 1,
  acid: Number(env.VITE_ACID) || 1,
  multiid: '10000',
  version: '1.3.22',
  /** The server's site root, ending in "/app/"; the app's own origin unless it is set. */
  siteroot: env.VITE_SITEROOT || `${globalThis.location?.origin ?? ''}/app/`,
  /** The time zone of all times that the app shows. */
  timeZone: env.VITE_TIMEZONE || 'Asia/Shanghai',
  token: env.VITE_API_TOKEN || '',
  /** Address of the module with the instant-messaging SDK for the socket type "tim"; empty when there is none. */
  imSDK: env.VITE_IM_SDK || '',
  /** Key and host of the map web service that names the place of a position. */
  qqMapKey: env.VITE_MAP_KEY || '',
  mapHost: env.VITE_MAP_HOST || '',
} as const
