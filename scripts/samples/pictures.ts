/** The parameters of a scene: numbers, switches, GLSL expressions or colours as "#rrggbb". */
export type Settings = Record<string, string | number | boolean>

/**
 * The name does several jobs: it becomes the file name, selects the picture on the command line
 * and is what a group refers to. It must therefore be unique, and renaming "latte" also means
 * changing the coffee group. Width and height set the canvas and are repeated in the manifest, so
 * the two agree. The caption goes into the manifest and is not drawn. Settings may be left out, as
 * "tulips" does.
 */
export interface Picture {
  name: string
  scene: string
  width: number
  height: number
  caption: string
  settings?: Settings
}

/**
 * Shared skies are spread into a picture's settings, and keys written after the spread win. The
 * orange cat starts from this one but replaces SUN with vec3(.5, .3, 1) and keeps the three
 * colours. A change here thus reaches every picture that spreads it without setting the same key
 * afterwards.
 */
export const dawn = { SKY_TOP: '#5d86b8', SKY_LOW: '#f6cfae', SUN_COLOUR: '#ffc68a', SUN: 'vec3(.25, .12, 1)' }
/**
 * "city-dusk" keeps just SUN from this set, since it gives its own three colours after the spread,
 * while "sea-sunset" takes all four values as they are. "lavender" spreads it last, so a sky key
 * added before the spread there would be lost.
 */
export const dusk = { SKY_TOP: '#33406e', SKY_LOW: '#f29a6b', SUN_COLOUR: '#ff8a3c', SUN: 'vec3(-.2, .06, 1)' }
/**
 * Has three keys more than the daytime skies, and pictures often replace them: "moon-lake" raises
 * DISC_SIZE from 0.0011 to 0.0025, and "sea-moon" lowers STARS from 1.6 to 1. "city-river" leaves
 * all three alone and changes SKY_LOW and SUN instead.
 */
export const night = { SKY_TOP: '#0a1330', SKY_LOW: '#2b3f6b', SUN_COLOUR: '#cfdcff', SUN: 'vec3(.25, .42, 1)', DISC: 3, DISC_SIZE: 0.0011, STARS: 1.6 }
/**
 * Blackens SUN_COLOUR and keeps everything else from the night, including DISC and its size.
 * "aurora" also keeps the 1.6 for STARS, while "milky-way" raises it to 4. Later changes to the
 * night sky carry over to both.
 */
const noMoon = { ...night, SUN_COLOUR: '#000000' }
/**
 * The viewpoint shared by the two snowy mountain pictures. They differ in light: "snow-peaks" puts
 * 0.5 in the middle of SUN, "golden-peaks" 0.22 along with warmer colours. The dunes use the same
 * scene but bring their own EYE and LOOK, so they are not affected by changes here.
 */
const peaks = { EYE: 'vec3(-14, 1.6, 9)', LOOK: 0.1, SNOW: 1.1 }
/**
 * A complete set of settings, handed to "books" as it is and not spread. Give that picture a
 * spread before adding keys meant for it alone, if another picture comes to use this set.
 */
const shelf = { EYE: 'vec3(-3.6, 1.9, -4.4)', AT: 'vec3(-.6, 1.5, 0)', LAMP: 'vec3(-.6, .5, -.9)', LENS: 0.06 }

/**
 * The shapes are spread into the entries below, so their keys must stay named width and height.
 * The longer side is 1080 in all four, which keeps file sizes and rendering times in a similar
 * range.
 */
const square = { width: 1080, height: 1080 }
/**
 * Three to four, the mirror image of the wide shape, with the same 874,800 pixels.
 */
const upright = { width: 810, height: 1080 }
/**
 * Four to three. A group picture cut from this shape loses 135 pixels on the left and on the
 * right, as "snow-peaks" does, so its subject should be near the middle.
 */
const wide = { width: 1080, height: 810 }
/**
 * Sixteen to nine would be 607.5 pixels high, so the height is rounded up to a whole, even number.
 */
const cinema = { width: 1080, height: 608 }

/**
 * The order here is the order in the manifest. Several entries share a scene and differ only in
 * settings: "latte" and "green-tea" are both the coffee scene, the second with LATTE at 0 and
 * other colours. Two entries bypass the shared shapes to get extreme ones: "misty-forest" is three
 * times as high as wide, and "ridges-panorama" three times as wide as high. By the rule for
 * settings, the quoted digits of FLOWER and LEAF are GLSL expressions, whereas LATTE and RAIN are
 * plain numbers.
 */
export const pictures: Picture[] = [
  { name: 'lake-dawn', scene: 'ridges', ...wide, caption: '清晨的湖面，一点风都没有', settings: { ...dawn, LAKE: true, TREES: 0.9, NEAR: '#1d3140', HORIZON: -0.12, HEIGHT: 0.34, SEED: 7 } },
  { name: 'ridges-dusk', scene: 'ridges', ...wide, caption: '山一层一层地暗下去，舍不得下山', settings: { ...dusk, NEAR: '#1c1a38', HEIGHT: 0.26, SEED: 4, MIST: 0.4 } },
  { name: 'aurora', scene: 'ridges', ...upright, caption: '等了三个晚上，终于看到了极光', settings: { ...noMoon, AURORA: 0.9, LAKE: true, TREES: 1, NEAR: '#040a14', HORIZON: -0.2, HEIGHT: 0.16, SEED: 2 } },
  { name: 'misty-forest', scene: 'ridges', width: 540, height: 1620, caption: '雾从山谷里一点一点升起来（长图慢慢看）', settings: { SKY_TOP: '#8fa6ad', SKY_LOW: '#d9e0d8', SUN_COLOUR: '#000000', NEAR: '#16302f', TREES: 1.4, HEIGHT: 0.9, HORIZON: -0.7, CLOUDS: 0.4, SEED: 3 } },
  { name: 'ridges-panorama', scene: 'ridges', width: 1620, height: 540, caption: '站在山顶转了一圈，全景送给你们', settings: { ...dawn, NEAR: '#20394f', HEIGHT: 0.34, SEED: 11, MIST: 0.45, CLOUDS: 0.35 } },
  { name: 'milky-way', scene: 'ridges', ...upright, caption: '没有灯的地方，星星多得数不过来', settings: { ...noMoon, STARS: 4, NEAR: '#03060d', TREES: 1.3, HORIZON: -0.3, HEIGHT: 0.12, SEED: 15 } },
  { name: 'moon-lake', scene: 'ridges', ...square, caption: '今晚的月亮特别圆', settings: { ...night, DISC_SIZE: 0.0025, LAKE: true, TREES: 0.8, NEAR: '#050b18', HORIZON: -0.16, HEIGHT: 0.26, SEED: 21 } },
  { name: 'first-snow', scene: 'ridges', ...upright, caption: '今年的第一场雪，来得悄无声息', settings: { SKY_TOP: '#7d8fa8', SKY_LOW: '#c3cedb', SUN_COLOUR: '#000000', NEAR: '#1d2c3a', TREES: 1.6, SNOWFALL: 1, HEIGHT: 0.3, MIST: 0.8 } },
  { name: 'snow-peaks', scene: 'terrain', ...wide, caption: '雪山就在眼前，缺氧也值了', settings: { ...peaks, SUN: 'vec3(-.8, .5, .3)', CLOUDS: 0.35 } },
  { name: 'golden-peaks', scene: 'terrain', ...cinema, caption: '日照金山，只有短短的五分钟', settings: { ...peaks, SUN: 'vec3(-.9, .22, -.25)', SUN_COLOUR: '#ffa14f', SKY_TOP: '#324f86', SKY_LOW: '#b9a2b4' } },
  { name: 'dunes', scene: 'terrain', ...square, caption: '沙漠里只听得到自己的脚步声', settings: { DUNES: true, ROCK: '#d9954f', SUN: 'vec3(-.9, .35, .5)', SKY_TOP: '#3f78b8', SKY_LOW: '#e8cfae', EYE: 'vec3(0, 1.9, 0)', LOOK: -0.12 } },
  { name: 'red-dunes', scene: 'terrain', ...cinema, caption: '傍晚的沙丘，像一片红色的海', settings: { DUNES: true, ROCK: '#c9704a', SUN: 'vec3(-.9, .2, .6)', SUN_COLOUR: '#ffb070', SKY_TOP: '#5a6ea6', SKY_LOW: '#eab99a', EYE: 'vec3(-20, 1.9, 14)', LOOK: -0.05 } },
  { name: 'sea-sunset', scene: 'sea', ...wide, caption: '海边的落日，怎么拍都好看', settings: { ...dusk, CLOUDS: 0.4, CLOUD_COLOUR: '#a06a78' } },
  { name: 'sea-noon', scene: 'sea', ...cinema, caption: '蓝到没有烦恼', settings: { SKY_TOP: '#2c74c4', SKY_LOW: '#b8dcf0', CLOUDS: 0.45, DEEP: '#0d6a80', SUN: 'vec3(.6, .9, .6)' } },
  { name: 'sea-moon', scene: 'sea', ...upright, caption: '海上生明月', settings: { ...night, SUN: 'vec3(0, .3, 1)', DISC_SIZE: 0.002, STARS: 1 } },
  { name: 'city-river', scene: 'city', ...wide, caption: '江边吹吹风，看看这座城市的灯', settings: { ...night, SKY_LOW: '#3a3a6a', SUN: 'vec3(-.25, .45, 1)' } },
  { name: 'city-dusk', scene: 'city', ...upright, caption: '下班的时候，天刚好是这个颜色', settings: { ...dusk, SKY_TOP: '#27386e', SKY_LOW: '#d9805f', SUN_COLOUR: '#000000', CLOUDS: 0.4, CLOUD_COLOUR: '#80607c', SEED: 9 } },
  { name: 'fireworks', scene: 'fireworks', ...cinema, caption: '新年快乐！愿望都许给今晚', settings: { SKY_TOP: '#070b20', SKY_LOW: '#1c2148', SUN_COLOUR: '#000000', STARS: 0.5 } },
  { name: 'rain-window', scene: 'glass', ...upright, caption: '下雨天，最适合什么都不做' },
  { name: 'bokeh', scene: 'glass', ...square, caption: '忘了对焦，反而更好看', settings: { RAIN: 0 } },
  { name: 'tulips', scene: 'meadow', ...wide, caption: '郁金香开了，整个春天都在这里' },
  { name: 'lavender', scene: 'meadow', ...cinema, caption: '薰衣草田，风都是香的', settings: { FLOWER: '1', PETAL: '#7a4fc0', PETAL2: '#a878e0', ...dusk } },
  { name: 'sunflowers', scene: 'meadow', ...upright, caption: '向日葵从来不迷路', settings: { FLOWER: '2', PETAL: '#ffb400', PETAL2: '#ffd23a', CLOUDS: 0.4 } },
  { name: 'cosmos', scene: 'meadow', ...square, caption: '路边的格桑花，开得不管不顾', settings: { FLOWER: '3', PETAL: '#e0559a', PETAL2: '#f6d4e6', CLOUDS: 0.3 } },
  { name: 'leaves', scene: 'leaves', ...upright, caption: '阳光从叶子里透下来' },
  { name: 'ginkgo', scene: 'leaves', ...square, caption: '银杏黄了，秋天就到了', settings: { LEAF: '1', TONE: '#e8a80c', TONE2: '#ffcf3a', BACK: '#4a3a1c' } },
  { name: 'maple', scene: 'leaves', ...wide, caption: '枫叶红得刚刚好', settings: { LEAF: '2', TONE: '#c22a12', TONE2: '#f07a1c', BACK: '#5a2a18' } },
  { name: 'latte', scene: 'coffee', ...square, caption: '第一次拉花就成功了，舍不得喝' },
  { name: 'green-tea', scene: 'coffee', ...wide, caption: '泡一杯茶，慢下来', settings: { LATTE: 0, DRINK: '#a9a93c', TABLE: '#4d3a30', CHINA: '#a9c4bd' } },
  { name: 'citrus', scene: 'citrus', ...square, caption: '夏天的颜色，都在砧板上了', settings: { AT: 'vec3(0, .1, 0)' } },
  { name: 'oranges', scene: 'citrus', ...upright, caption: '老家寄来的橙子，甜！', settings: { AT: 'vec3(.5, .1, .4)', MIX: 0, TABLE: '#e9b7a6' } },
  { name: 'dumplings', scene: 'steamer', ...wide, caption: '刚出笼的小笼包，小心烫', settings: { EYE: 'vec3(0, 4.6, -4.6)' } },
  { name: 'tangyuan', scene: 'bowl', ...square, caption: '一碗汤圆，团团圆圆', settings: { SOUP: '#c99b5e', HERB: '#f0a020' } },
  { name: 'noodles', scene: 'bowl', ...upright, caption: '深夜的一碗面，什么都治好了', settings: { NOODLES: 1, TABLE: '#3a2c26' } },
  { name: 'macarons', scene: 'sweets', ...wide, caption: '下午茶，先让相机吃', settings: { EYE: 'vec3(-1.5, 2.6, -4)', AT: 'vec3(0, .4, .6)', LENS: 0.06 } },
  { name: 'books', scene: 'books', ...wide, caption: '旧书店里泡了一下午', settings: shelf },
  { name: 'balconies', scene: 'facade', ...upright, caption: '老街的阳台，每一格都有故事', settings: { EYE: 'vec3(-1, 1, -9)', AT: 'vec3(0, 1, 0)', LENS: 0, LAMP: 'vec3(-.8, .9, -.7)' } },
  { name: 'blue-balconies', scene: 'facade', ...square, caption: '海边小镇，墙都是蓝色的', settings: { EYE: 'vec3(4, -3, -9)', AT: 'vec3(3, 1.5, 0)', LENS: 0, LAMP: 'vec3(.8, .9, -.7)', WALL: '#7fb2cf' } },
  { name: 'arches', scene: 'facade', ...upright, caption: '光从拱门里一格一格地走过来', settings: { ARCHES: true, EYE: 'vec3(.3, 1.6, -1)', AT: 'vec3(-.2, 1.9, 6)', ZOOM: 0.9, LENS: 0, LAMP: 'vec3(-.8, .62, .15)', WALL: '#f4dcb8', FILL: 'vec3(.9, .85, .8)' } },
  { name: 'knit-red', scene: 'knit', ...square, caption: '奶奶织的毛衣，暖到心里' },
  { name: 'knit-blue', scene: 'knit', ...wide, caption: '第一条自己织的围巾，完工！', settings: { WOOL: '#2f5673', YARN: '#efe3c8' } },
  { name: 'cat-orange', scene: 'cat', ...square, caption: '十只橘猫九只胖，还有一只压塌炕', settings: { ...dawn, SUN: 'vec3(.5, .3, 1)', CLOUDS: 0.4 } },
  { name: 'cat-grey', scene: 'cat', ...upright, caption: '它看着我，我看着它，一个下午就过去了', settings: { FUR: '#8a8f9c', STRIPE: '#555b69', EYES: '#e0a526', ROOM: '#8fa3a0', CLOUDS: 0.45, LOWER: 0.1 } },
  { name: 'cat-night', scene: 'cat', ...square, caption: '加班到很晚，还好有它等我', settings: { ...night, FUR: '#3a3a44', STRIPE: '#23232c', BELLY: '#d8d4cc', EYES: '#c8c02e', ROOM: '#6e4a3a', SUN: 'vec3(-.28, .42, 1)', DISC_SIZE: 0.002 } },
  { name: 'jellyfish', scene: 'jellyfish', ...upright, caption: '水族馆里最安静的角落' },
]
