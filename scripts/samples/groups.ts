/** The pictures of groups are cut out of the sample pictures. */
export const groups = [
  { file: 'hiking', name: '周末徒步小队', picture: 'snow-peaks' },
  { file: 'reading', name: '拾光读书会', picture: 'books' },
  { file: 'food', name: '深夜吃货群', picture: 'noodles' },
  { file: 'cats', name: '猫奴互助会', picture: 'cat-orange' },
  { file: 'photos', name: '城市夜拍', picture: 'city-river' },
  { file: 'flowers', name: '花友交流', picture: 'cosmos' },
  { file: 'knitting', name: '一起织毛衣', picture: 'knit-red' },
  { file: 'coffee', name: '咖啡爱好者', picture: 'latte' },
]
