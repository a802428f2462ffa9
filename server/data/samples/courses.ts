/*
 * Builds one sample course of member 4 in group 102, whose entries mix text, voice, picture and
 * video.
 */
import type { CourseBody, CourseKind } from '../../../src/page-group/courses/courses.dto'
import { staticUrl } from '../../base/addresses'
import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { courses } from '../courses'
import { samplePictures, sampleVideos } from './media'

/**
 * The slash before the name makes the whole file name match. A name that is not in the manifest
 * throws here.
 */
const picture = (name: string) => samplePictures.find(({ file }) => file.endsWith(`/${name}.webp`))!.file

/**
 * Uses the first sample video, whose upload id is 1, hence the fixed vid. An empty video list
 * makes the destructuring throw.
 */
function videoBody(): CourseBody {
  const [{ file, poster }] = sampleVideos as [typeof sampleVideos[0]]
  return { url: file, poster, vid: 1 }
}

const teacher = { snapshot_uid: 4, snapshot_nickname: '北岛的鱼', snapshot_avatar: staticUrl('avatars/4.svg'), msg_dateline: 0 }

export function sampleCourses() {
  const entries: [CourseKind, CourseBody][] = [
    ['text', { text: '大家好，这节课说说怎么在家看山：不用请假，也不用早起。' }],
    ['voice', { url: staticUrl('notice.mp3'), duration: 1 }],
    ['text', { text: '先看清晨。太阳出来之前的半个小时，湖面最平。' }],
    ['image', { url: picture('lake-dawn') }],
    ['voice', { url: staticUrl('sounds/lingsheng.mp3'), duration: 4 }],
    ['text', { text: '再看云是怎么走的，注意山脊的影子。' }],
    ['video', videoBody()],
    ['text', { text: '作业：\n1. 拍一张窗外的天\n2. 发到群里\n3. 互相点评' }],
  ]
  // Entry ids count from 1, so lastEntry equals the id of the last entry, here 8.
  return [{
    gid: 102,
    uid: 4,
    title: '窗边看山的第一课',
    cover: picture('lake-dawn'),
    addtime: now() - 3 * DAY,
    lastEntry: entries.length,
    entries: entries.map(([type, body], index) => ({ id: index + 1, type, body, ...teacher })),
  }]
}

export const seeds = [
  seed(courses, sampleCourses),
]
