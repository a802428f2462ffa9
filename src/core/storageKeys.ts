/** The last configuration, with its member. */
export const CONFIGURATION_KEY = '_zud_velmora_system_session_'

/** Settings of this phone only. */
export const CLIENT_SETTINGS_KEY = '_system_client_session_'

/** What the home page showed last, with the first of its conversations. */
export const homeSnapshotKey = (uid: number) => `velmora_main_page${uid}`
