/**
 * Synthesizes short soundtracks and packs them as 16-bit mono WAV files. Notes, thumps and
 * filtered noise are the building blocks, and each adds its samples to a shared track, so layers
 * mix in any order. The named sounds combine these blocks, and recording then adds echo, limits
 * the volume and writes the header. Times are in seconds and are turned into sample positions with
 * this rate.
 */
const RATE = 32000

/** A seeded random generator, so that each run gives the same sound. */
export function dice(seed: number) {
  // A state of 0 would stay 0 forever under the shifts below, so it is replaced by 1.
  let state = seed * 2654435761 >>> 0 || 1
  return () => {
    state ^= state << 13
    state ^= state >>> 17
    state ^= state << 5
    // The shifts leave a signed number; making it unsigned first keeps the result from 0 up to,
    // but not including, 1.
    return (state >>> 0) / 2 ** 32
  }
}

type Track = Float32Array

function note(track: Track, at: number, key: number, length: number, loudness: number, overtones: number[]) {
  // Keys are MIDI numbers: 69 is 440 Hz and 57, an octave lower, is 220 Hz.
  const pitch = 440 * 2 ** ((key - 69) / 12)
  const from = Math.floor(at * RATE)
  for (let i = 0; i < length * RATE && from + i < track.length; i++) {
    const t = i / RATE
    // Rises within 1/120 of a second, dies away, and fades to nothing over the last 1/20, which
    // avoids clicks at both ends.
    const shape = Math.min(1, t * 120) * Math.exp(-t * 3.5 / length) * Math.min(1, (length - t) * 20)
    // The overtone at index n sounds at n + 1 times the pitch and fades faster the higher it is,
    // so a note grows duller as it rings.
    const wave = overtones.reduce((sum, share, n) => sum + share * Math.sin(2 * Math.PI * pitch * (n + 1) * t) * Math.exp(-t * n), 0)
    track[from + i]! += wave * shape * loudness
  }
}

/** Low-pass filtered noise; `level` is its volume over time. */
function rush(track: Track, softness: number, level: (t: number) => number, seed = 5) {
  const random = dice(seed)
  let low = 0
  for (let i = 0; i < track.length; i++) {
    // Each sample moves only part of the way to the new random value. A softness near 0 leaves a
    // deep rumble, near 1 a bright hiss.
    low += (random() * 2 - 1 - low) * softness
    track[i]! += low * level(i / RATE)
  }
}

function thump(track: Track, at: number, pitch: number, length: number, loudness: number) {
  const from = Math.floor(at * RATE)
  for (let i = 0; i < length * RATE && from + i < track.length; i++) {
    const t = i / RATE
    track[from + i]! += Math.sin(2 * Math.PI * pitch * t * Math.exp(-t * 2)) * Math.exp(-t * 6 / length) * loudness
  }
}

const scale = [0, 2, 4, 7, 9]

/** A calm tune on a pentatonic scale. */
function tune(track: Track, root: number, beat: number, seed: number, overtones: number[]) {
  const random = dice(seed)
  let step = 5
  for (let i = 0; i * beat < track.length / RATE; i++) {
    // Wanders by at most two steps and stays within 0 to 11. Step 7 is the third scale note one
    // octave up: root + 4 + 12.
    step = Math.max(0, Math.min(11, step + Math.floor(random() * 5) - 2))
    const key = root + scale[step % 5]! + 12 * Math.floor(step / 5)
    if (i % 4 === 0)
      note(track, i * beat, root - 12 + [0, 9, 5, 7][i / 4 % 4]!, beat * 5, 0.16, [1, 0.3])
    // Every fourth beat always sounds and the others three times out of four. The random number is
    // not drawn on those fourth beats, so reordering this test would change the tunes.
    if (i % 4 === 0 || random() > 0.25)
      note(track, i * beat, key, beat * 4, 0.15, overtones)
  }
}

const sounds = {
  bells: track => tune(track, 67, 0.5, 3, [1, 0, 0.35, 0, 0, 0.15]),
  melody: track => tune(track, 60, 0.42, 11, [1, 0.45, 0.2, 0.1]),
  walk: track => tune(track, 57, 0.24, 8, [1, 0.6, 0.4, 0.2]),
  pads(track) {
    // Each chord lasts 5 seconds but the next starts after 2.5, so they overlap.
    for (let i = 0; i * 2.5 < track.length / RATE; i++) {
      for (const key of [[48, 55, 64], [45, 52, 60], [53, 57, 65], [43, 55, 62]][i % 4]!)
        note(track, i * 2.5, key, 5, 0.12, [1, 0.25, 0.12])
    }
    tune(track, 72, 1.25, 4, [0.4, 0.1])
  },
  rain(track) {
    rush(track, 0.5, () => 0.13)
    const random = dice(21)
    for (let at = 0; at < track.length / RATE; at += random() * 0.09)
      thump(track, at, 900 + random() * 1800, 0.03, 0.07 * random())
    tune(track, 55, 0.8, 6, [1, 0.3, 0.1])
  },
  waves(track) {
    rush(track, 0.06, t => 0.5 + 0.9 * Math.sin(t * 0.8) ** 4)
    rush(track, 0.4, t => 0.16 * Math.sin(t * 0.8 - 0.5) ** 6, 9)
  },
  fireworks(track) {
    rush(track, 0.05, () => 0.12)
    const random = dice(14)
    for (let at = 0.3; at < track.length / RATE; at += 0.35 + random() * 0.6) {
      thump(track, at, 85 + random() * 40, 0.9, 0.5)
      // The subarray shares the track's memory, so the crackle lands in the track itself, starting
      // at the bang. The seed comes from the time to vary the noise.
      rush(track.subarray(Math.floor(at * RATE)), 0.25, t => 0.5 * Math.exp(-t * 5), Math.ceil(at * 100))
    }
  },
  train(track) {
    rush(track, 0.03, t => 0.7 + 0.15 * Math.sin(t * 3))
    for (let at = 0.2; at < track.length / RATE; at += 0.95) {
      for (const click of [0, 0.13])
        thump(track, at + click, 130, 0.16, 0.3)
    }
    // Two beats of 0.475 match the 0.95 seconds between the clicks of the rails.
    tune(track, 60, 0.475, 17, [1, 0.3, 0.15])
  },
  purr(track) {
    rush(track, 0.05, t => (0.5 + 0.4 * Math.sin(t * 2.2)) * Math.max(0, Math.sin(t * 2 * Math.PI * 25)) * 1.6)
    tune(track, 62, 0.7, 23, [1, 0.35, 0.1])
  },
} satisfies Record<string, (track: Track) => void>

/**
 * The table is checked with satisfies and not given a type, so this stays a union of its exact
 * names.
 */
export type Sound = keyof typeof sounds

/** Renders a sound to a WAV file, with a little echo and a fade at both ends. */
export function record(sound: Sound, seconds: number) {
  const track = new Float32Array(Math.round(seconds * RATE))
  sounds[sound](track)
  // Works forwards in place, so echoes echo again: after 0.21 seconds at 0.28, after 0.42 at about
  // 0.08.
  for (const [delay, share] of [[0.21, 0.28], [0.34, 0.2]] as const) {
    const shift = Math.round(delay * RATE)
    for (let i = shift; i < track.length; i++)
      track[i]! += track[i - shift]! * share
  }
  const wav = Buffer.alloc(44 + track.length * 2)
  wav.write('RIFF')
  wav.writeUInt32LE(36 + track.length * 2, 4)
  wav.write('WAVEfmt ', 8)
  wav.writeUInt32LE(16, 16)
  wav.writeUInt16LE(1, 20)
  wav.writeUInt16LE(1, 22)
  wav.writeUInt32LE(RATE, 24)
  wav.writeUInt32LE(RATE * 2, 28)
  wav.writeUInt16LE(2, 32)
  wav.writeUInt16LE(16, 34)
  wav.write('data', 36)
  wav.writeUInt32LE(track.length * 2, 40)
  track.forEach((value, i) => {
    // Fades in over a quarter of a second and out over the last two thirds. The tanh below keeps
    // loud mixes within 30000, inside the 16-bit range.
    const ends = Math.min(1, i / RATE * 4, (track.length - i) / RATE * 1.5)
    wav.writeInt16LE(Math.round(Math.tanh(value * 1.2) * ends * 30000), 44 + i * 2)
  })
  return wav
}
