/** The circles of the premium network that members can belong to. */
export const networkCircles = [
  ['企业主', 'cuIcon-vipcard'],
  ['个体商户', 'cuIcon-shop'],
  ['职场人士', 'layui-icon-group'],
  ['自由职业', 'cuIcon-footprint'],
  ['全职家长', 'layui-icon-heart'],
  ['在校学生', 'cuIcon-read'],
  ['退休人员', 'cuIcon-emoji'],
].map(([name = '', icon = ''], index) => ({ id: index + 1, name, icon }))
