/** Renders the sample pictures, videos, faces and portraits: `npm run samples`, or only those whose names are given. */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { avatars } from './avatars'
import { drawFace, faces } from './faces'
import { ffmpeg, film, filmSize, workshop } from './films'
import { groups } from './groups'
import { pictures } from './pictures'
import { drawShop, shops } from './shops'
import { record } from './sound'
import { openStudio } from './studio'
import { videos } from './videos'

const folder = fileURLToPath(new URL('../../server/static/samples/', import.meta.url))
const wanted = process.argv.slice(2)
/**
 * Without arguments everything is wanted. Otherwise names must match exactly, and one name can
 * select both a picture and a video.
 */
const isWanted = ({ name }: { name: string }) => wanted.length === 0 || wanted.includes(name)

function save(file: string, content: string | Buffer) {
  // The path may climb out of the samples folder: ../avatars/101.svg ends up in static/avatars.
  const path = join(folder, file)
  mkdirSync(join(path, '..'), { recursive: true })
  writeFileSync(path, content)
}

async function drawPictures() {
  const studio = await openStudio()
  for (const picture of pictures.filter(isWanted)) {
    await studio.prepare(picture.scene, picture.width, picture.height, picture.settings)
    await studio.paint(1, 4, 0.008)
    let image = await studio.encode('image/webp', 0.84)
    // The first try is at 0.84. While the result is longer than 110,000, it is encoded again at
    // 0.7, 0.55 and 0.4; after that the last one is saved whatever its size. The painted canvas is
    // reused, so nothing is drawn twice.
    for (let quality = 0.7; image.length > 110_000 && quality > 0.3; quality -= 0.15)
      image = await studio.encode('image/webp', quality)
    save(`pictures/${picture.name}.webp`, image)
  }
  await studio.close()
}

async function makeVideos() {
  for (const video of videos.filter(isWanted)) {
    const silent = await film(video)
    const sound = join(workshop, `${video.name}.wav`)
    writeFileSync(sound, record(video.sound, video.duration))
    mkdirSync(join(folder, 'videos'), { recursive: true })
    // The silent film has one frame past its end, because both ends are drawn, so -t cuts the
    // result to the stated duration. The index is moved to the front of the file to let playback
    // start before all of it has loaded.
    ffmpeg('-i', silent, '-i', sound, '-t', String(video.duration), '-c:v', 'libx264', '-preset', 'medium', '-crf', '25', '-maxrate', '430k', '-bufsize', '1200k', '-profile:v', 'main', '-pix_fmt', 'yuv420p', '-c:a', 'aac', '-b:a', '56k', '-movflags', '+faststart', join(folder, `videos/${video.name}.mp4`))
    // The poster is the frame one second in, taken from the silent film because it is compressed
    // less than the finished video.
    ffmpeg('-ss', '1', '-i', silent, '-frames:v', '1', '-c:v', 'libwebp', '-quality', '72', join(folder, `videos/${video.name}.webp`))
    rmSync(sound)
  }
}

/**
 * Ignores the names on the command line and redoes everything here. The group pictures are cut
 * from files in the pictures folder, so those must exist from this run or an earlier one.
 */
function drawSmallOnes() {
  faces.forEach(face => save(`faces/${face.file}.svg`, drawFace(face)))
  shops.forEach(shop => save(`shops/${shop.file}.svg`, drawShop(shop)))
  avatars.forEach((avatar, i) => save(`../avatars/${101 + i}.svg`, avatar))
  for (const group of groups) {
    mkdirSync(join(folder, 'groups'), { recursive: true })
    // Cuts the largest centred square, 810 by 810 from a 1080 by 810 picture, then shrinks it to
    // 240. The commas inside min() are escaped because a bare comma would start the next filter.
    ffmpeg('-i', join(folder, `pictures/${group.picture}.webp`), '-vf', 'crop=min(iw\\,ih):min(iw\\,ih),scale=240:240', '-c:v', 'libwebp', '-quality', '76', join(folder, `groups/${group.file}.webp`))
  }
}

/** The files for the server's sample rows, relative to the static folder. */
function writeList() {
  // Lists all samples even when only some were rendered, so a partial run does not drop the others
  // from the manifest. The paths must match those used for saving above.
  const list = {
    pictures: pictures.map(({ name, width, height, caption }) => ({ file: `samples/pictures/${name}.webp`, width, height, caption })),
    videos: videos.map(video => ({
      file: `samples/videos/${video.name}.mp4`,
      poster: `samples/videos/${video.name}.webp`,
      ...filmSize(video),
      duration: video.duration,
      title: video.title,
      caption: video.caption,
    })),
    faces: faces.map(({ file, name }) => ({ file: `samples/faces/${file}.svg`, name })),
    groups: groups.map(({ file, name }) => ({ file: `samples/groups/${file}.webp`, name })),
    shops: shops.map(({ file, name }) => ({ file: `samples/shops/${file}.svg`, name })),
    avatars: avatars.map((_, i) => `avatars/${101 + i}.svg`),
  }
  save('manifest.json', `${JSON.stringify(list, null, 2)}\n`)
}

// Pictures come first because the groups are cut out of them.
await drawPictures()
await makeVideos()
drawSmallOnes()
writeList()
