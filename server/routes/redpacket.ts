/*
 * Covers a red packet from the order to the refund. Handlers that deal with one packet get it
 * through namedPacket, which hands the caller to packetFor together with the id. Sending creates
 * an order and returns its tid; opening, listing and returning work on packets that exist.
 */
import type { PacketRecords, RedPacketDetail } from '../../src/pages/redpacket/redpacket.dto'
import type { RedPacket } from '../../src/utils/money/redpacket.dto'
import { findClaim, redpacketStatus } from '../data/redpackets'
import { managedGroup } from '../groups/access'
import { orderRedpacket, redpacketForm } from '../money/redpacketOrders'
import { groupRecords, pendingRedpackets, redpacketDetail, redpacketRecord } from '../money/redpacketRecords'
import { checkReceiver, claimPacket, packetFor, refundPacket } from '../money/redpackets'
import type { Call, Routes } from '../routing'
import { Refusal, signedIn, success, whole } from '../routing'

const namedPacket = (call: Call) => packetFor(call.data, signedIn(call), whole(call.params.id))

export const routes: Routes = {
  'redpacket/post'(call) {
    const me = signedIn(call)
    // A request other than GET still gets the form unless redpacketpost is exactly the string
    // "true".
    if (call.method === 'GET' || call.params.redpacketpost !== 'true')
      return redpacketForm(call, me)
    return success({ tid: orderRedpacket(call, me), message: '创建成功' })
  },

  /** The cover, before the packet is opened. */
  'redpacket/show'(call): { redpacket: RedPacket & { hasgrabed: boolean } } {
    const me = signedIn(call)
    const packet = namedPacket(call)
    // Senders may look at their own packet without passing the check for receivers.
    if (packet.uid !== me.uid)
      checkReceiver(call.data, me, packet)
    return { redpacket: { ...redpacketRecord(call.data, me, packet), hasgrabed: Boolean(findClaim(call.data, packet, me.uid)) } }
  },

  'redpacket/grab'(call) {
    claimPacket(call.data, signedIn(call), namedPacket(call))
    return success('领取成功！')
  },

  'redpacket/detail': (call): RedPacketDetail => redpacketDetail(call.data, signedIn(call), namedPacket(call)),

  'redpacket/record'(call): PacketRecords {
    const { me, group } = managedGroup(call)
    return { title: '红包记录', records: groupRecords(call, me, group) }
  },

  /** A manager of the group returns the rest of a packet to its sender before it expires. */
  'redpacket/sendback'(call) {
    const packet = namedPacket(call)
    // The group is taken from the packet and not from the request. Otherwise a manager could name
    // their own group and return a packet from another one. The call is copied, so its params stay
    // unchanged.
    managedGroup({ ...call, params: { gid: packet.gid } })
    // Both checks must come before the refund: a packet that is used up has no rest to return, and
    // one already returned must not be paid back twice.
    if (redpacketStatus(packet) === 2)
      throw new Refusal('该红包已被领完')
    if (packet.returned)
      throw new Refusal('该红包已退还')
    refundPacket(call.data, packet)
    return success('操作成功！')
  },

  'redpacket/pending': call => pendingRedpackets(call.data, signedIn(call)),
}
