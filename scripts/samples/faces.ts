/*
 * Describes emoticons as combinations of eyes, a mouth and optional extras, and draws them as SVG
 * text on a canvas 120 units wide. The tables hold finished fragments that are built once, when
 * the module loads. A face names its fragments by key, and the drawing function looks them up and
 * stacks them on a coloured disc. All fragments share the same coordinates, so eyes and mouths can
 * be combined freely.
 */
import { both, svg } from './svg'

/**
 * The mouth with teeth repeats this colour as plain text, so a change here has to be made there
 * too.
 */
const ink = '#5b3216'
/**
 * Attributes and not an element: this has to stand inside a tag, next to the path's own data.
 */
const line = `fill="none" stroke="${ink}" stroke-width="4.5" stroke-linecap="round" stroke-linejoin="round"`

/**
 * Where both eyes match, only the left one is drawn, around 42, and handed to both with the
 * middle, 60. Eyes that differ or look the same way are written out: the pupils in aside are at 48
 * and 84, each 6 to the right of its eye's centre at 42 or 78, while a mirrored pupil would be at
 * 72 and make the face squint. The open eye in wink is a copy of the one in open, so they should
 * change together.
 */
const eyes = {
  open: both(60, `<ellipse cx="42" cy="52" rx="6" ry="8" fill="${ink}"/><circle cx="44" cy="49" r="2.4" fill="#fff"/>`),
  happy: both(60, `<path ${line} d="M33 54q9-12 18 0"/>`),
  shut: both(60, `<path ${line} d="M33 51q9 8 18 0"/>`),
  wink: `<ellipse cx="42" cy="52" rx="6" ry="8" fill="${ink}"/><circle cx="44" cy="49" r="2.4" fill="#fff"/><path ${line} d="M69 53q9-10 18 0"/>`,
  squeezed: both(60, `<path ${line} d="M34 44l14 8-14 8"/>`),
  wide: both(60, `<circle cx="42" cy="51" r="12" fill="#fff"/><circle cx="43" cy="52" r="5" fill="${ink}"/>`),
  aside: `<circle cx="42" cy="52" r="11" fill="#fff"/><circle cx="78" cy="52" r="11" fill="#fff"/><path d="M30 49h24M66 49h24" ${line}/><circle cx="48" cy="54" r="5" fill="${ink}"/><circle cx="84" cy="54" r="5" fill="${ink}"/>`,
  hearts: both(60, '<path fill="#f0435c" d="M42 65C22 52 29 37 42 45c13-8 20 7 0 20z"/>'),
  stars: both(60, '<path fill="#fff" stroke="#f08a1c" stroke-width="2" stroke-linejoin="round" d="M42 37l4.500 9.500 10.500 1.500-7.500 7 2 10.500-9.500-5-9.500 5 2-10.500-7.500-7 10.500-1.500z"/>'),
  angry: both(60, `<path ${line} d="M31 41l19 9"/><circle cx="43" cy="56" r="6" fill="${ink}"/>`),
  sad: both(60, `<path ${line} d="M32 44l14-6"/><ellipse cx="42" cy="54" rx="6" ry="7" fill="${ink}"/><circle cx="44" cy="51" r="2.400" fill="#fff"/>`),
  glasses: `<path d="M24 42h72v7q-2 17-17 17-14 0-17-15h-4q-3 15-17 15-15 0-17-17z" fill="#23262e"/><path d="M32 47l10 12M72 47l10 12" stroke="#fff" stroke-width="3.500" opacity=".5"/>`,
  dizzy: both(60, `<path ${line} d="M35 45l14 14M49 45L35 59"/>`),
}

/**
 * Mouths are drawn whole, most of them around the middle: the smile runs from 42 to 78. In laugh,
 * the order counts, because teeth and tongue lie on the dark opening.
 */
const mouths = {
  smile: `<path ${line} d="M42 74q18 17 36 0"/>`,
  laugh: `<path fill="#8c2f25" d="M36 70h48q-2 26-24 26T36 70z"/><path fill="#fff" d="M40 70h40l-2 7H42z"/><path fill="#f27878" d="M47 90q13-11 26 0-6 6-13 6t-13-6z"/>`,
  small: `<path ${line} d="M51 79q9 6 18 0"/>`,
  flat: `<path ${line} d="M47 80h26"/>`,
  down: `<path ${line} d="M45 84q15-14 30 0"/>`,
  round: '<ellipse cx="60" cy="83" rx="9" ry="11" fill="#8c2f25"/>',
  kiss: `<path ${line} d="M57 73q11 3 2 7 11 4-1 8"/>`,
  tongue: `<path ${line} d="M42 73q18 14 36 0"/><path fill="#f06a72" d="M56 80h19v9a9.500 9.500 0 0 1-19 0z"/>`,
  smirk: `<path ${line} d="M48 82q18 3 27-9"/>`,
  wave: `<path ${line} d="M42 82q6-8 12 0t12 0 12 0"/>`,
  teeth: '<rect x="40" y="72" width="40" height="17" rx="8" fill="#fff" stroke="#5b3216" stroke-width="4"/><path d="M42 80.500h36M53 73v15M67 73v15" stroke="#5b3216" stroke-width="2"/>',
}

const blush = both(60, '<ellipse cx="28" cy="70" rx="9" ry="5.500" fill="#ff7a59" opacity=".55"/>')
/**
 * Just one tear, on the left. The face that uses it hands it to both, unlike the blush, which is
 * already a pair.
 */
const tear = '<path fill="#58b7f2" d="M31 62q-11 18 0 20 11-2 0-20z"/>'

/**
 * The key types let the compiler reject eyes or a mouth that the tables don't have, so renaming a
 * fragment shows which faces use it. Drawing ignores the name and the file. A face without a tint
 * gets the yellow default.
 */
export const faces: { name: string, file: string, eyes: keyof typeof eyes, mouth: keyof typeof mouths, extra?: string, tint?: [string, string] }[] = [
  { name: '微笑', file: 'smile', eyes: 'open', mouth: 'smile', extra: blush },
  { name: '大笑', file: 'laugh', eyes: 'happy', mouth: 'laugh' },
  { name: '笑哭', file: 'tears-of-joy', eyes: 'happy', mouth: 'laugh', extra: both(60, tear) },
  { name: '眨眼', file: 'wink', eyes: 'wink', mouth: 'smile', extra: blush },
  { name: '喜欢', file: 'love', eyes: 'hearts', mouth: 'laugh' },
  { name: '亲亲', file: 'kiss', eyes: 'shut', mouth: 'kiss', extra: `${blush}<path fill="#f0435c" d="M86 91C71 81 76 70 86 76c10-6 15 5 0 15z"/>` },
  { name: '害羞', file: 'shy', eyes: 'shut', mouth: 'small', extra: both(60, '<ellipse cx="29" cy="69" rx="12" ry="8" fill="#ff6a5a" opacity=".65"/>') },
  { name: '调皮', file: 'cheeky', eyes: 'wink', mouth: 'tongue' },
  { name: '酷', file: 'cool', eyes: 'glasses', mouth: 'smirk' },
  { name: '惊讶', file: 'surprised', eyes: 'wide', mouth: 'round' },
  { name: '崇拜', file: 'starry', eyes: 'stars', mouth: 'laugh', extra: blush },
  { name: '得意', file: 'proud', eyes: 'happy', mouth: 'smirk' },
  { name: '无语', file: 'speechless', eyes: 'aside', mouth: 'flat' },
  { name: '思考', file: 'thinking', eyes: 'aside', mouth: 'smirk', extra: '<path fill="#f3a52b" stroke="#c8741a" stroke-width="2.500" stroke-linejoin="round" d="M39 113q-11-10-3-17l20-9q7 0 4 6l-9 5q16 0 12 8-7 13-24 7z"/>' },
  { name: '困', file: 'sleepy', eyes: 'shut', mouth: 'round', extra: '<path d="M82 21h13L82 36h13M99 7h9L99 18h9" fill="none" stroke="#4f7fd0" stroke-width="4" stroke-linejoin="round"/>' },
  { name: '难过', file: 'sad', eyes: 'sad', mouth: 'down' },
  { name: '大哭', file: 'crying', eyes: 'squeezed', mouth: 'round', extra: both(60, '<path fill="#58b7f2" d="M30 62h13q3 24-4 41-14-4-21-15 9-8 12-26z" opacity=".9"/>') },
  { name: '生气', file: 'angry', eyes: 'angry', mouth: 'down', tint: ['#ff9d6b', '#ea4c35'] },
  { name: '发抖', file: 'nervous', eyes: 'wide', mouth: 'teeth', tint: ['#cfe4ff', '#7fb0ec'] },
  { name: '头晕', file: 'dizzy', eyes: 'dizzy', mouth: 'wave' },
  { name: '恶心', file: 'queasy', eyes: 'squeezed', mouth: 'wave', tint: ['#d8ea84', '#8fbe3d'] },
  { name: '流汗', file: 'sweat', eyes: 'open', mouth: 'teeth', extra: '<path fill="#58b7f2" d="M92 17q-13 20 0 23 13-3 0-23z"/>' },
  { name: '庆祝', file: 'party', eyes: 'happy', mouth: 'laugh', extra: '<path fill="#e5486b" d="M41 33L65 7l12 29q-18-8-36-3z"/><path d="M50 24l20 6M58 16l12 4" stroke="#ffe27a" stroke-width="4"/><circle cx="65" cy="8" r="6" fill="#ffe27a"/><circle cx="15" cy="19" r="4" fill="#4cb7e8"/><circle cx="104" cy="27" r="4" fill="#57c27a"/><path d="M99 8l7 5M8 33l7 3" stroke="#e5486b" stroke-width="4" stroke-linecap="round"/>' },
  { name: '闭嘴', file: 'zipped', eyes: 'open', mouth: 'flat', extra: '<path d="M40 80h40" stroke="#8a93a3" stroke-width="11" stroke-linecap="round"/><path d="M42 80h36" stroke="#fff" stroke-width="5" stroke-dasharray="3 3"/><rect x="77" y="77" width="8" height="17" rx="4" fill="#d5dae3" stroke="#8a93a3" stroke-width="2"/>' },
]

/**
 * The face's eyes are renamed to eye, because a parameter called eyes would hide the table that is
 * needed for the lookup. The default for extra keeps the word "undefined" out of the SVG.
 */
export function drawFace({ eyes: eye, mouth, extra = '', tint = ['#ffe27a', '#f8a92c'] }: typeof faces[number]) {
  // The gradient's centre is a fraction of the disc's box, which starts at 8 and 10 and is 104
  // wide: .4 and .28 put the light spot at about 50 and 39, up and to the left. The extras come
  // last so that they can cover the face. The zip, for instance, runs from 40 to 80 and hides the
  // flat mouth from 47 to 73.
  return svg(120, `<defs><radialGradient id="g" cx=".4" cy=".28" r=".8"><stop stop-color="${tint[0]}"/><stop offset="1" stop-color="${tint[1]}"/></radialGradient></defs>`
    + `<circle cx="60" cy="62" r="52" fill="url(#g)"/><ellipse cx="46" cy="24" rx="21" ry="8" fill="#fff" opacity=".35" transform="rotate(-18 46 24)"/>${eyes[eye]}${mouths[mouth]}${extra}`)
}
