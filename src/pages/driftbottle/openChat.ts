/*
 * Opens a normal dialog with the member who has this uid.
 */
import { core } from '@/core'

export const openChat = (uid: number) => core.navito('dialog/index', { cid: uid, type: 'normal', exkey: '' })
