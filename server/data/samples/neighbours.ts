const names = ['苏木', '阿拓', '江小白', '老陈面馆', '七月', '大鹏', '温热的茶', '山本无名', 'Echo', '青禾', '跑步的鱼', '半夏', 'Kiki', '北北', '林深见鹿', '木子', '晚风', '阿宽']
const occupations = ['设计师', '程序员', '摄影师', '店主', '作者', '销售', '', '工程师', '采购']

/** Sample members around the lake, who are found nearby. Nobody can sign in as one of them. */
export const neighbours = names.map((nickname, index) => ({
  uid: 21 + index,
  nickname,
  gender: index % 7 === 6 ? 0 : 2 - index % 2,
  occupation: occupations[index % occupations.length]!,
  birthyear: index % 5 === 4 ? 0 : 1986 + index,
}))
