/*
 * Seeds three link pages of member 3, whose urls are an app path, a web address and a phone
 * number.
 */
import { seed } from '../../base/seed'
import { linkPages } from '../linkPages'

export const seeds = [
  seed(linkPages, () => [
    { uid: 3, name: '转角咖啡', url: 'member/index?mid=1', icon: 'cuIcon-shop', displayorder: 10, ismenu: 1 },
    { uid: 3, name: '新店预告', url: 'https://corner.example/new', status: 0 },
    { uid: 3, name: '订位电话', url: '13800000003', icon: 'cuIcon-phone' },
  ]),
]
