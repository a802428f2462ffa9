/*
 * Draws a video frame by frame in the studio and pipes the JPEG frames into ffmpeg, which writes a
 * silent MP4 to a workshop folder in the system's temp directory. Later calls return that file by
 * its name alone, so delete it after changing a scene or its settings. The size rule and the plain
 * ffmpeg call are shared with the steps that finish the videos.
 */
import { spawn, execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, renameSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openStudio } from './studio'
import type { Video } from './videos'

export const workshop = join(tmpdir(), 'orvane-samples')

export const filmSize = (video: Video) => video.landscape ? { width: 960, height: 540 } : { width: 540, height: 960 }

export function ffmpeg(...args: string[]) {
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...args])
}

/** Renders a video without sound. This takes minutes, so existing ones are reused. */
export async function film(video: Video) {
  const file = join(workshop, `${video.name}.mp4`)
  if (existsSync(file))
    return file
  mkdirSync(workshop, { recursive: true })
  const studio = await openStudio()
  try {
    const { width, height } = filmSize(video)
    // A slow landscape video is drawn at 6 frames a second and 720 by 405; the filter then
    // interpolates to 24 a second and scales up to 960 by 540.
    const rate = video.slow ? 6 : 20
    const share = video.slow ? 0.75 : 1
    const smooth = video.slow ? ['-vf', `minterpolate=fps=24:mi_mode=mci:me_mode=bidir,scale=${width}:${height}:flags=lanczos`] : []
    // The rename at the end gives the real name, so a render that throws midway is not reused
    // later. As .part tells ffmpeg no format, -f mp4 has to.
    const unfinished = `${file}.part`
    const encoder = spawn('ffmpeg', ['-v', 'error', '-y', '-f', 'image2pipe', '-c:v', 'mjpeg', '-framerate', String(rate), '-i', '-', ...smooth, '-c:v', 'libx264', '-preset', 'veryfast', '-crf', '12', '-pix_fmt', 'yuv420p', '-f', 'mp4', unfinished], { stdio: ['pipe', 'inherit', 'inherit'] })
    await studio.prepare(video.scene, Math.floor(width * share), Math.floor(height * share), video.settings)
    for (let frame = 0; frame <= video.duration * rate; frame++) {
      await studio.paint(2 + frame / rate, 1, 0.004)
      encoder.stdin.write(await studio.encode('image/jpeg', 0.95))
    }
    encoder.stdin.end()
    await once(encoder, 'close')
    renameSync(unfinished, file)
  }
  finally {
    await studio.close()
  }
  return file
}
