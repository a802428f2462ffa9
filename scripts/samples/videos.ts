/*
 * Describes the sample videos as data: which scene to draw, with which settings and sound, for how
 * long and under which texts. Scenes can be shared, since the settings give them their look:
 * `ridges` shows both the aurora and the snowfall.
 */
import type { Settings } from './pictures'
import { dawn, dusk, night } from './pictures'
import type { Sound } from './sound'

export interface Video {
  /**
   * Unique within the list, which `scene` is not.
   */
  name: string
  scene: string
  title: string
  caption: string
  /** seconds */
  duration: number
  sound: Sound
  /** the scene changes slowly: fewer frames are rendered, and the others are interpolated */
  slow?: boolean
  landscape?: boolean
  /**
   * In the form that studio.ts writes as `#define` lines. Numbers become floats there and colours
   * linear vectors, while other strings are copied as they are: the '2' of LEAF stays an integer,
   * and SUN can be a `vec3` expression.
   */
  settings?: Settings
}

/**
 * A preset such as `night` is spread first, so that the keys after it win. Moving the spread to
 * the end would let the preset overwrite the values chosen for the video.
 */
export const videos: Video[] = [
  { name: 'aurora', scene: 'ridges', title: '极光来了', caption: '零下二十度，站在湖边看了一整夜', duration: 9, sound: 'bells', slow: true, settings: { ...night, SUN_COLOUR: '#000000', AURORA: 1, LAKE: true, TREES: 1, NEAR: '#040a14', HORIZON: -0.25, HEIGHT: 0.16, SEED: 2 } },
  { name: 'sea', scene: 'sea', title: '听海', caption: '把海浪声录下来，睡前听', duration: 6, sound: 'waves', slow: true, settings: { ...dusk, CLOUDS: 0.4, CLOUD_COLOUR: '#a06a78' } },
  { name: 'rain', scene: 'glass', title: '雨夜', caption: '窗外的雨，屋里的灯', duration: 6, sound: 'rain', slow: true },
  { name: 'fireworks', scene: 'fireworks', title: '江边烟花', caption: '新年快乐！许个愿吧', duration: 9, sound: 'fireworks', landscape: true, settings: { SKY_TOP: '#070b20', SKY_LOW: '#1c2148', SUN_COLOUR: '#000000', STARS: 0.5 } },
  { name: 'train', scene: 'train', title: '回家的火车', caption: '窗外的风景，一格一格往后退', duration: 9, sound: 'train', landscape: true, settings: { ...dawn, CLOUDS: 0.4 } },
  { name: 'lava-lamp', scene: 'lava', title: '熔岩灯', caption: '盯着它看，什么烦恼都没有了', duration: 7, sound: 'pads', slow: true },
  { name: 'running-cat', scene: 'runner', title: '屋顶上的猫', caption: '每天晚上十点，它准时出门巡逻', duration: 7, sound: 'walk', settings: { ...night, SUN: 'vec3(.2, .5, 1)', DISC_SIZE: 0.004 } },
  { name: 'jellyfish', scene: 'jellyfish', title: '水母', caption: '水族馆里最安静的角落', duration: 6, sound: 'pads', slow: true },
  { name: 'snow', scene: 'ridges', title: '下雪了', caption: '今年的第一场雪，和你分享', duration: 8, sound: 'bells', settings: { SKY_TOP: '#7d8fa8', SKY_LOW: '#c3cedb', SUN_COLOUR: '#000000', NEAR: '#1d2c3a', TREES: 1.6, SNOWFALL: 1, HEIGHT: 0.3, MIST: 0.8 } },
  { name: 'maple', scene: 'leaves', title: '风吹枫叶', caption: '风一吹，整个秋天都在动', duration: 6, sound: 'melody', slow: true, settings: { LEAF: '2', TONE: '#c22a12', TONE2: '#f07a1c', BACK: '#5a2a18' } },
  { name: 'city', scene: 'city', title: '城市的夜', caption: '加班回家的路上，灯还亮着', duration: 6, sound: 'melody', slow: true, settings: { ...night, SKY_LOW: '#3a3a6a', SUN: 'vec3(-.2, .6, 1)' } },
  { name: 'cat', scene: 'cat', title: '等你回家', caption: '它在窗台上坐了一下午', duration: 6, sound: 'purr', slow: true, settings: { ...dawn, SUN: 'vec3(.5, .3, 1)', CLOUDS: 0.4, LOWER: 0.16 } },
]
