/*
 * Supplies moments and comments whose status is 0 (waiting) or -1 (refused), for the seeds of the
 * moments samples to append to the ordinary rows. The rows carry no id.
 */
import { samplePictures } from './media'

/**
 * The slash and the dot make the whole file name match, so 'latte' does not find
 * '/iced-latte.webp'. An unknown name yields undefined despite the type.
 */
const pictureOf = (name: string) => samplePictures.find(({ file }) => file.includes(`/${name}.`))!

/** Moments and comments that wait for a review or were refused. */
export function contentInReview(now: number) {
  // Turns milliseconds into seconds and goes back 15 minutes; the rows subtract further seconds
  // from that.
  const addtime = Math.floor(now / 1000) - 900
  const latte = pictureOf('latte')
  return {
    moments: [
      { uid: 6, content: '换机油送玻璃水，加微信预约，前二十名有效！', status: -1, insquare: true, addtime: addtime - 7200 },
      { uid: 5, content: '小区团购的橙子到了，多订了两箱，想要的邻居找我。', status: 0, insquare: true, addtime: addtime - 300 },
      { uid: 7, content: '求推荐能带猫去的咖啡馆，最好靠窗', pics: [latte.file], shape: latte.height / latte.width, status: 0, insquare: true, addtime },
    ],
    comments: [
      { type: 'album' as const, aid: 1, uid: 6, content: '同款免费领，看我主页', status: -1, addtime: addtime - 3600 },
      { type: 'album' as const, aid: 2, uid: 7, content: '这张能给我当头像吗', status: 0, addtime: addtime - 60 },
      { type: 'mvideo' as const, aid: 1, uid: 5, content: '背景音乐叫什么名字？', status: 0, addtime },
    ],
  }
}
