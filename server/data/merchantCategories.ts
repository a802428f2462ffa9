import type { MerchantCategory } from '../../src/page-mall/stores/stores.dto'

export const merchantCategories: MerchantCategory[] = [
  { id: 10, name: '餐饮美食', subCates: [{ id: 11, name: '咖啡茶饮' }, { id: 12, name: '面馆小吃' }, { id: 13, name: '烘焙甜点' }, { id: 14, name: '正餐火锅' }] },
  { id: 20, name: '生鲜超市', subCates: [{ id: 21, name: '水果' }, { id: 22, name: '菜场' }, { id: 23, name: '便利店' }] },
  { id: 30, name: '生活服务', subCates: [{ id: 31, name: '修车洗车' }, { id: 32, name: '美容美发' }, { id: 33, name: '家政洗衣' }, { id: 34, name: '宠物' }] },
  { id: 40, name: '休闲娱乐', subCates: [{ id: 41, name: '书店' }, { id: 42, name: '鲜花绿植' }, { id: 43, name: '运动健身' }] },
  { id: 50, name: '手作市集', subCates: [] },
]

export const merchantTags = ['支持外卖', '免费停车', '可带宠物', '可开发票', '老字号', '新店优惠', '会员折扣', '深夜营业']
