/** Moments of sample members, the newest first. `pics` are names of sample pictures. */
export const momentTexts = [
  { uid: 1, text: '爬了四个小时，值了。\n从日出拍到星星出来，手机只剩 2% 的电。', pics: ['lake-dawn', 'snow-peaks', 'golden-peaks', 'ridges-dusk', 'misty-forest', 'milky-way', 'moon-lake', 'aurora', 'ridges-panorama'], tags: '风景|旅行', place: '玉龙雪山' },
  { uid: 3, text: '☕️', pics: ['latte'], tags: '美食', place: '鼓楼咖啡' },
  { uid: 1, text: '今天教侄女认大于号和小于号：如果 a < b，那么 b > a。\n她想了想说：“那 3 < 5，所以五岁的比三岁的厉害。”逻辑满分。' },
  { uid: 4, text: '退潮了', pics: ['sea-sunset'], tags: '风景' },
  { uid: 2, text: '加班餐三连，谁家的外卖敢跟我比', pics: ['noodles', 'dumplings', 'tangyuan'], tags: '美食' },
  { uid: 1, text: '出门前它是这个表情，回来还是这个表情。怀疑它一整天没动过。', pics: ['cat-grey', 'cat-orange'], tags: '萌宠' },
  { uid: 5, text: '小区群里的花，一家一盆。春天是大家一起种出来的 🌷', pics: ['tulips', 'lavender', 'sunflowers', 'cosmos'], tags: '风景|随手拍' },
  { uid: 6, text: '冬天来了，提醒各位老板三件事：\n1. 检查防冻液，别等水箱冻裂了才想起来；\n2. 胎压比夏天高 0.1～0.2；\n3. 雨刮器别硬掰，先用温水化开。\n车有异响随时来店里，听一耳朵不收钱。老客户换机油送玻璃水，先到先得。修了二十年车，就一句话：小毛病别拖，拖成大毛病我都替你心疼。' },
  { uid: 3, text: '织了三个月，终于！', pics: ['knit-red', 'knit-blue'], tags: '手作' },
  { uid: 2, text: '地铁上有人在背单词，背到 abandon 就睡着了。' },
  { uid: 7, text: '从海边回来，相册里全是蓝色', pics: ['sea-noon', 'sea-moon', 'blue-balconies', 'jellyfish', 'city-river'], tags: '旅行' },
  { uid: 4, text: '有没有周六一起去赶海的？潮汐表看好了，早上六点半，桶我来带。' },
] as const

/**
 * Drawn at random for comments under moments as well as under videos, so a text has to make sense
 * below any kind of picture. The length is the bound of the draw, so adding or removing an entry
 * can change which texts the existing samples get.
 */
export const commentTexts = [
  '太好看了吧！',
  '这是哪里？下次一起去',
  '求原图',
  '哈哈哈哈哈',
  '羡慕了',
  '我也想去！',
  '拍得真好',
  '看着就觉得安静',
  '已存，谢谢分享',
  '用什么拍的呀？',
  '今天也要开心',
  '等等我，我马上到',
  '这张可以当壁纸',
  '真的假的？',
  '抱抱',
  '下次记得叫我',
]

/**
 * Replies of a moment's author to about one in three comments.
 */
export const answerTexts = ['谢谢～', '好呀，说定了！', '哈哈，被你发现了', '手机随手拍的', '下次一定', '发你了']

/**
 * A moment's `place` is looked up here by exact name, and the whole entry becomes its position. A
 * name that is missing here does not fail: the moment is then treated like one without a place,
 * which gets a random entry in about one of five cases and otherwise none.
 */
export const momentPlaces = [
  { name: '玉龙雪山', address: '云南省丽江市玉龙纳西族自治县', latitude: 27.098, longitude: 100.175 },
  { name: '鼓楼咖啡', address: '北京市东城区鼓楼东大街', latitude: 39.9405, longitude: 116.3966 },
  { name: '西湖断桥', address: '浙江省杭州市西湖区北山街', latitude: 30.2586, longitude: 120.1513 },
  { name: '外滩', address: '上海市黄浦区中山东一路', latitude: 31.2397, longitude: 121.4905 },
]
