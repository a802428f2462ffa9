/* Storage keys that several parts of the app use. Other keys are named in the module that owns them. */

/** The last configuration, with its member. */
export const CONFIGURATION_KEY = '_zud_velmora_system_session_'

/** Settings of this phone only. */
export const CLIENT_SETTINGS_KEY = '_system_client_session_'

/** What the home page showed last, with the first of its conversations. */
export const homeSnapshotKey = (uid: number) => `velmora_main_page${uid}`

/** The tabs of the home page, for the bar on other pages. */
export const TAB_BAR_KEY = 'footMainNavs'

/** The phone's last position. */
export const LOCATION_KEY = 'getMyLocation'

/** The member whose link or invitation brought the visitor here. */
export const REFERRER_KEY = 'redirect_fromuid'

/** The group that the visitor wanted to open before signing in. */
export const INVITED_GROUP_KEY = 'redirect_group_id'

/** How the visitor came to that group. */
export const INVITE_SOURCE_KEY = 'redirect_group_invite_source'

/** Set while the home page still has to ask a referred visitor to sign in. */
export const LOGIN_PROMPT_KEY = 'launch_require_login_prompt'

export const friendsKey = (uid: number) => `CoreFriends${uid}`

export const groupsKey = (uid: number) => `CoreGroups${uid}`

export const groupMembersKey = (gid: number | string) => `CoreGroupMembers${gid}`

/** How often a group's notice has been shown. */
export const shownNoticeKey = (gid: number | string) => `groupnoticeview${gid}`
