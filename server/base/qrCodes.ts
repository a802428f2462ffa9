import QRCode from 'qrcode'
import { staticUrl } from './addresses'

/** The address of the picture with a member's QR code. */
export const memberQrCodeUrl = (uid: number) => staticUrl(`card/${uid}.png`)

/** The code opens the member's card in the app. A visitor who registers from there counts as invited by the member. */
export function drawMemberQrCode(uid: number, origin: string): Promise<Buffer> {
  return QRCode.toBuffer(`${origin}/?fromuid=${uid}#/page-member/index?uid=${uid}`, { width: 640, margin: 2 })
}

/** The address of the picture with the QR code by which a member invites others to a group. */
export const groupQrCodeUrl = (gid: number, inviter: number) => staticUrl(`group-card/${gid}-${inviter}.png`)

export function drawGroupQrCode(gid: number, inviter: number, origin: string): Promise<Buffer> {
  return QRCode.toBuffer(`${origin}/?fromuid=${inviter}#/page-group/detail?gid=${gid}&fromuid=${inviter}&invite_source=scan`, { width: 640, margin: 2 })
}
