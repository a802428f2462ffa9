/*
 * Seeds seven handwritten groups with their members and one application, together with the
 * generated groups of the directory. Groups that spread directoryFields are publicly listed for a
 * year, and the others keep the defaults of the table. Members refer to groups by fixed ids, so an
 * id must be changed in both places.
 */
import { staticUrl } from '../../base/addresses'
import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { groups, groupMembers, groupApplications } from '../groups'
import { directoryFields, directoryGroups, directoryMembers } from './groupDirectory'

const picture = (name: string) => staticUrl(`samples/groups/${name}.webp`)

/** One group for each way of joining: freely, by application, for a fee, with a member limit, only from the same city. */
const sampleGroups = () => [
  {
    id: 101,
    uid: 1,
    name: '周末爬山',
    pic: staticUrl('groups/101.svg'),
    description: '每两周一次，慢慢走，不赶路',
    notice: '本周六早上七点半在植物园南门集合，记得带水和外套。',
    noticedate: 1,
    tags: '户外',
  },
  {
    id: 102,
    uid: 4,
    name: '春风里邻居互助群',
    pic: staticUrl('groups/102.svg'),
    description: '拼单、借工具、找猫，有事说一声',
    tags: '邻里,生活',
    tools_until: now() + 365 * DAY,
  },
  { id: 103, uid: 5, name: '撸猫交流群', pic: picture('cats'), description: '晒猫、问诊、互相托管', tags: '宠物', ...directoryFields(), category: 4 },
  {
    id: 104,
    uid: 2,
    name: '手冲咖啡小组',
    pic: picture('coffee'),
    description: '从磨豆到闷蒸，新手也欢迎。进群请说说你平时喝什么。',
    notice: '周日下午两点在转角咖啡杯测，每人带一款豆子。',
    noticedate: 1,
    tags: '咖啡',
    joinaudit: true,
  },
  { id: 105, uid: 6, name: '家常菜进阶课', pic: picture('food'), description: '每周三道菜，群里答疑', tags: '美食', fee: 990, gift_credit1: 10, ...directoryFields(), category: 3 },
  { id: 106, uid: 3, name: '深夜读书会', pic: picture('reading'), description: '一个月一本书，人少话多', tags: '阅读' },
  {
    id: 107,
    uid: 4,
    name: '杭州摄影散步',
    pic: picture('photos'),
    description: '周末带着相机走走',
    tags: '摄影',
    province: '浙江省',
    city: '杭州市',
    dist: '西湖区',
    address: '北山街',
    position: '30.2592,120.1440',
    localjoin_mode: 1,
    category: 6,
    ...directoryFields(),
  },
]

/**
 * Founders are listed here as ordinary rows, because the uid of a group does not by itself add a
 * member. Each pair of gid and uid occurs once. In group 102, member 1 is a manager and has
 * invited members 2 and 3, while the founder, member 4, has invited 5, 6 and 7.
 */
export const sampleGroupMembers = () => [
  { gid: 101, uid: 1 },
  ...[2, 3].map(uid => ({ gid: 101, uid, inviter: 1 })),
  { gid: 102, uid: 4 },
  { gid: 102, uid: 1, manager: true },
  ...[2, 3].map(uid => ({ gid: 102, uid, inviter: 1 })),
  ...[5, 6, 7].map(uid => ({ gid: 102, uid, inviter: 4 })),
  ...[5, 6].map(uid => ({ gid: 103, uid })),
  { gid: 104, uid: 2 },
  { gid: 104, uid: 3, manager: true },
  { gid: 104, uid: 4 },
  ...[6, 7].map(uid => ({ gid: 105, uid })),
  ...[3, 4, 5].map(uid => ({ gid: 106, uid })),
  ...[4, 2].map(uid => ({ gid: 107, uid })),
]

/**
 * The applicant, member 6, must not be among the members of group 101 above.
 */
const sampleGroupApplications = () => [
  { gid: 101, uid: 6, content: '我是老胡，常走北山那条路，想跟大家一起', addtime: now() - 3600 },
]

/**
 * Handwritten and generated rows go into the same tables, which works because their group ids do
 * not overlap.
 */
export const seeds = [
  seed(groups, () => [...sampleGroups(), ...directoryGroups()]),
  seed(groupMembers, () => [...sampleGroupMembers(), ...directoryMembers()]),
  seed(groupApplications, sampleGroupApplications),
]
