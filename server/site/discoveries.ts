/*
 * Chooses the entries of the discovery tab for whoever asks: the fixed list in its written order,
 * with one more entry at the end for reviewers. isReviewer is asked on each call, so a changed
 * role shows in the next result.
 */
import type { DiscoveryNavItem } from '../../src/components/layout/discovery/discovery.dto'
import type { Member } from '../data/members'
import { isReviewer } from '../moments/moments'

/** The entries of the tab 发现. */
const discoveries: DiscoveryNavItem[] = [
  { name: '朋友圈', url: 'album/index?friend=1', icon: 'cuIcon-discover text-limegreen' },
  { name: '动态广场', url: 'album/index', icon: 'cuIcon-pic text-blue' },
  { name: '公域群组', url: 'group/index', icon: 'layui-icon-group text-cyan' },
  { name: '优质人脉', url: 'commission/crowd', icon: 'layui-icon-user text-pink' },
  { name: '搜一搜', url: 'search/index', icon: 'layui-icon-search text-red' },
  { name: '短视频', url: 'player/index', icon: 'cuIcon-video text-red' },
  { name: '附近的人', url: 'ranking/nearby', icon: 'cuIcon-location text-mauve' },
  { name: '生活商城', url: 'mall/index', icon: 'cuIcon-shop text-orange' },
  { name: '离我最近', url: 'ranking/index?id=2', icon: 'cuIcon-footprint text-green' },
  { name: '新人榜', url: 'ranking/index?id=1', icon: 'i-ri-trophy-line text-orange' },
  { name: '人气榜', url: 'ranking/index?id=3', icon: 'i-ri-medal-line text-yellow' },
  { name: '漂流瓶', url: 'driftbottle/index', icon: 'cuIcon-emoji text-blue' },
]

const reviewing: DiscoveryNavItem = { name: '内容审核', url: 'detect/index', icon: 'i-ri-shield-check-line text-green' }

/**
 * Reviewers get a new array, but everybody else gets the shared list itself, so callers must not
 * change the result. Without a member, isReviewer receives undefined and has to cope with it.
 */
export const discoveriesFor = (member?: Member) => isReviewer(member) ? [...discoveries, reviewing] : discoveries
