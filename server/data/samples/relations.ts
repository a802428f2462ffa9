/*
 * Seeds friendships, one friend request and follows between members 1 to 7.
 */
import { now } from '../../base/dates'
import { seed } from '../../base/seed'
import { friendships, friendRequests, follows } from '../relations'

const initialFriends = [1, 2, 3, 4]

/**
 * A friendship is stored once in each direction, so four friends give 4 * 3 = 12 rows.
 */
const sampleFriendships = () => initialFriends.flatMap(uid => initialFriends.filter(fuid => fuid !== uid).map(fuid => ({ uid, fuid })))

const sampleRequests = () => [
  { uid: 5, fuid: 1, note: '我是小满，邻居群里养猫的那个', addtime: now() },
]

/**
 * Pairs are follower and followed. Follows by members 5 to 7 remain unseen.
 */
const sampleFollows = () => [[1, 3], [3, 1], [2, 1], [4, 1], [5, 1], [6, 1], [1, 6], [2, 3], [7, 3]].map(([uid = 0, fuid = 0]) => ({ uid, fuid, seen: uid < 5 }))

export const seeds = [
  seed(friendships, sampleFriendships),
  seed(friendRequests, sampleRequests),
  seed(follows, sampleFollows),
]
