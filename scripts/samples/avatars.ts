/*
 * Draws square profile pictures as SVG text, 240 units wide, when the module is loaded. People are
 * put together from parts that are drawn by lot, animals from a table of colours and features, and
 * things are finished drawings. All three end up in one list of fragments without a background,
 * and the export lays each one over a sky while mixing their order. Paired parts are drawn once,
 * on the left, and handed to both with 120, the middle of the square.
 */
import { dice } from './sound'
import { both, gradient, svg } from './svg'

/**
 * The two colours of a background gradient. As constants, the pairs are tuples, so taking them
 * apart gives two colours that are known to exist.
 */
const skies = [['#a7d8f0', '#5b9fd6'], ['#ffd9a0', '#f59e7a'], ['#d8ecb0', '#8fc26b'], ['#f7c6d4', '#e58aa8'], ['#d9cdf5', '#9a86d6'], ['#ffe9a8', '#f2b84b'], ['#bfe8dc', '#5fb5a0'], ['#5a6478', '#2b3242'], ['#f3e3d0', '#d2ad8a'], ['#c9d6e8', '#8497b8']] as const
const skins = ['#ffdfc4', '#f6cda8', '#eebb92', '#d99e73']
const hairs = ['#2b2320', '#3d2a22', '#5b3a26', '#8a5630', '#1f2433', '#b8b4ae']
const clothes = ['#e5604d', '#3f7fc0', '#f2b632', '#4f9d69', '#7b62b8', '#f4f1ea', '#34405a', '#ef8fa6']

/** The hair behind the head and over the forehead. */
const cuts: [string, string][] = [
  ['', '<path d="M70 104q-4-58 50-58t50 58q-12-12-16-28-38 4-62-4-8 14-22 32z"/>'],
  ['<path d="M64 108q-4-66 56-66t56 66v76q-56 22-112 0z"/>', '<path d="M70 110q-4-62 50-62t50 62q-16-8-26-36-28 30-74 36z"/>'],
  ['<path d="M64 104q-2-62 56-62t56 62v40q0 14-16 14H80q-16 0-16-14z"/>', '<path d="M70 98q0-50 50-50t50 50q-50-10-100 0z"/>'],
  ['<circle cx="120" cy="36" r="24"/>', '<path d="M70 106q-4-60 50-60t50 60q-10-30-50-38-40 8-50 38z"/>'],
  ['', '<path d="M70 100q-10-34 16-44 10-20 34-10 22-14 38 6 24 12 12 48-6-16-16-24-18 6-30-2-14 10-28 2-16 6-26 24z"/>'],
  ['<path d="M72 92q-38-6-34 46 0 30 18 40-4-34 18-50zM168 92q38-6 34 46 0 30-18 40 4-34-18-50z"/>', '<path d="M70 106q-4-60 50-60t50 60q-26-8-50-42-24 34-50 42z"/>'],
  ['<path d="M64 108q-14-20 2-38 4-26 30-26 24-16 46 0 28 2 32 28 16 18 2 38 14 22-2 40-10 16-24 10H90q-18 4-26-12-14-18 0-40z"/>', '<path d="M72 100q-2-50 48-50t48 50q-10-14-22-16-12-12-26-4-14-8-26 4-14 2-22 16z"/>'],
  ['', '<path d="M68 92q2-48 52-48t52 48z"/><path d="M64 84h112v14H64z" opacity=".75"/><circle cx="120" cy="40" r="11"/>'],
]

const calm = both(120, '<circle cx="101" cy="112" r="5" fill="#33241f"/>')
const merry = both(120, '<path d="M94 113q7-8 14 0" fill="none" stroke="#33241f" stroke-width="4" stroke-linecap="round"/>')
/**
 * The bridge fits the lenses: the left one ends at 100 + 16 = 116, and 8 units further, at 124,
 * begins its mirror image around 140. Moving or resizing a lens means changing the bridge too.
 */
const glasses = `${both(120, '<circle cx="100" cy="112" r="16" fill="#fff" fill-opacity=".25" stroke="#3a3f4d" stroke-width="4"/>')}<path d="M116 110h8" stroke="#3a3f4d" stroke-width="4"/>`

/**
 * Takes eight values from random in a fixed order: skin, hair, top, collar, eyes, glasses, shape
 * of the mouth and its fill. A draw that is added or removed in between changes what all later
 * ones get, and so the look of the people.
 */
function person(i: number) {
  const random = dice(i * 37 + 11)
  // Needs a list that isn't empty and a random value from 0 to just below 1. With four skins, 0.6
  // gives 2.4, rounded down to index 2; a value of 1 would point behind the list.
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!
  const skin = pick(skins)
  const hair = pick(hairs)
  const top = pick(clothes)
  // The cut goes by number and not by lot, so each of the eight cuts appears five times among
  // forty people: numbers 0, 8, 16, 24 and 32 share the first.
  const [behind, brow] = cuts[i % cuts.length]!
  const collar = pick([
    '<path d="M92 186l28 24 28-24 8 6-22 34-14-14-14 14-22-34z" fill="#fff" opacity=".85"/>',
    '<path d="M94 184q26 26 52 0l6 6q-32 34-64 0z" fill="#000" opacity=".14"/>',
    '<path d="M64 206h112M52 224h136" stroke="#fff" stroke-width="7" opacity=".6"/>',
  ])
  // Later shapes cover earlier ones, so the order is from back to front. The ears reach from 61 to
  // 81, and the face, which starts at 72, hides their inner part. The cuts set no fill and take
  // the hair colour from the group around them. The neck's second path has no fill either, which
  // means black in SVG, and its low opacity turns that into a shadow.
  return `<g fill="${hair}">${behind}</g><path d="M38 244q2-58 62-62h40q60 4 62 62z" fill="${top}"/>${collar}`
    + `<path d="M104 150h32v36q-16 18-32 0z" fill="${skin}"/><path d="M104 160q16 12 32 0v8q-16 12-32 0z" opacity=".12"/>`
    + `${both(120, `<circle cx="71" cy="114" r="10" fill="${skin}"/>`)}<path d="M72 96q0-44 48-44t48 44v18q0 50-48 50t-48-50z" fill="${skin}"/>`
    + `<g fill="${hair}">${brow}</g>${random() > 0.4 ? calm : merry}${random() > 0.7 ? glasses : ''}`
    + `${both(120, '<ellipse cx="88" cy="128" rx="9" ry="5.500" fill="#f0765f" opacity=".35"/>')}`
    + `<path d="${random() > 0.35 ? 'M108 136q12 11 24 0' : 'M106 134h28q-3 15-14 15t-14-15z'}" fill="${random() > 0.5 ? 'none' : '#fff'}" stroke="#8c4a3c" stroke-width="4" stroke-linecap="round" stroke-linejoin="round"/>`
}

/**
 * The fur colours body and head, the light colour belly and muzzle. The ears are finished SVG with
 * colours of their own, so a new fur colour usually has to be changed there as well. What is in
 * more is added to the face, while nose replaces the usual nose and mouth.
 */
interface Creature { fur: string, light: string, ears: string, more?: string, nose?: string }

/**
 * The ear helpers and the whiskers are constants that the table below uses while the module loads,
 * so they have to stay above it.
 */
const pointed = (fur: string, inner: string) => both(120, `<path d="M60 106L58 40q0-8 8-4l44 32z" fill="${fur}"/><path d="M70 82l-2-28 22 17z" fill="${inner}"/>`)
const round = (fur: string, inner: string) => both(120, `<circle cx="70" cy="72" r="26" fill="${fur}"/><circle cx="70" cy="72" r="14" fill="${inner}"/>`)
const long = (fur: string, inner: string) => both(120, `<ellipse cx="90" cy="50" rx="17" ry="46" fill="${fur}" transform="rotate(-8 90 50)"/><ellipse cx="90" cy="52" rx="8" ry="32" fill="${inner}" transform="rotate(-8 90 52)"/>`)
/**
 * Each line runs from 76 to 42 and so passes the edge of the head, which is at 52 where it is
 * widest.
 */
const whiskers = both(120, '<path d="M76 140l-34-7M76 149l-34 4" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity=".8"/>')

const creatures: Creature[] = [
  { fur: '#f2a03d', light: '#fff1dc', ears: pointed('#f2a03d', '#f7b9a5'), more: `<path d="M120 66v24M104 69v16M136 69v16" stroke="#c96f1c" stroke-width="7" stroke-linecap="round"/>${whiskers}` },
  { fur: '#4a4e5c', light: '#6b7080', ears: pointed('#4a4e5c', '#c98a92'), more: whiskers },
  { fur: '#f7f3ec', light: '#fff', ears: long('#f7f3ec', '#f6b8bd') },
  { fur: '#a8734a', light: '#e9cba4', ears: round('#a8734a', '#e9cba4') },
  { fur: '#fbfaf6', light: '#fff', ears: round('#30323a', '#30323a'), more: both(120, '<ellipse cx="95" cy="119" rx="18" ry="22" fill="#30323a" transform="rotate(25 95 119)"/><circle cx="97" cy="117" r="9" fill="#fff"/>') },
  { fur: '#e8703a', light: '#fff4e6', ears: pointed('#e8703a', '#4a2a22') },
  { fur: '#f6aeb8', light: '#fbc9cf', ears: pointed('#f08fa0', '#f6aeb8'), nose: '<ellipse cx="120" cy="140" rx="22" ry="16" fill="#ee8797"/><ellipse cx="112" cy="140" rx="4" ry="6" fill="#b3545f"/><ellipse cx="128" cy="140" rx="4" ry="6" fill="#b3545f"/>' },
  { fur: '#e3bd8a', light: '#fff3df', ears: both(120, '<path d="M78 66q-44-8-42 52 2 34 22 24 18-12 20-40z" fill="#9c6438"/>') },
  { fur: '#b7bcc8', light: '#e9ebf0', ears: round('#b7bcc8', '#f2b4bd') },
  { fur: '#7fbf5a', light: '#d9efb8', ears: both(120, '<circle cx="84" cy="72" r="24" fill="#7fbf5a"/><circle cx="84" cy="70" r="14" fill="#fff"/><circle cx="86" cy="71" r="7" fill="#33241f"/>'), nose: '<path d="M84 138q36 32 72 0" fill="none" stroke="#3e6b2b" stroke-width="5" stroke-linecap="round"/>' },
  { fur: '#3f4a63', light: '#fff', ears: '', more: both(120, '<ellipse cx="97" cy="122" rx="25" ry="31" fill="#fff"/>'), nose: '<path d="M106 132h28l-14 18z" fill="#f5a52b"/>' },
  { fur: '#8b6a4f', light: '#dfc6a4', ears: pointed('#8b6a4f', '#6b4f3a'), more: both(120, '<circle cx="97" cy="116" r="25" fill="#fff4d8"/><circle cx="97" cy="116" r="14" fill="#f2a92e"/>'), nose: '<path d="M110 130h20l-10 18z" fill="#e88a2a"/>' },
]

/**
 * The default for more matters: without it, the word "undefined" would be written into the picture
 * of a creature that has none.
 */
function animal({ fur, light, ears, more = '', nose }: Creature) {
  const snout = nose ?? '<path d="M110 132h20q-2 11-10 11t-10-11z" fill="#4a2c28"/><path d="M120 142v7M120 149q-9 9-17 1M120 149q9 9 17 1" fill="none" stroke="#4a2c28" stroke-width="3.500" stroke-linecap="round"/>'
  // The head comes after the ears and hides their lower ends. The extra features come before the
  // eyes, so patches stay beneath them: on a white circle with radius 9, the eye with radius 7
  // leaves a ring of 2.
  return `<path d="M54 244q0-70 66-70t66 70z" fill="${fur}"/><path d="M86 244q0-48 34-48t34 48z" fill="${light}"/>${ears}`
    + `<path d="M52 122q0-62 68-62t68 62q0 54-68 54t-68-54z" fill="${fur}"/><ellipse cx="120" cy="148" rx="34" ry="24" fill="${light}"/>${more}`
    + `${both(120, '<circle cx="97" cy="117" r="7" fill="#33241f"/><circle cx="99" cy="114" r="2.500" fill="#fff"/><ellipse cx="74" cy="138" rx="11" ry="6" fill="#f47f73" opacity=".4"/>')}${snout}`
}

const things = [
  '<path d="M56 96h110v58q0 42-44 42h-22q-44 0-44-42z" fill="#fff"/><path d="M166 112h14q20 0 20 20t-20 20h-14" fill="none" stroke="#fff" stroke-width="12"/><path d="M56 96h110v16H56z" fill="#7a4a2e"/><path d="M88 78q-12-14 0-28t0-26M118 78q-12-14 0-28t0-26" fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round" opacity=".7"/>',
  '<circle cx="120" cy="126" r="66" fill="#ffb53d"/><circle cx="120" cy="126" r="54" fill="#fff0cc"/><path d="M120 126l-18-46q18-8 36 0zM120 126l46-18q8 18 0 36zM120 126l18 46q-18 8-36 0zM120 126l-46 18q-8-18 0-36z" fill="#ff9a2a"/>',
  '<path d="M120 204C18 138 50 58 120 96c70-38 102 42 0 108z" fill="#e94f62"/><path d="M74 112q6-18 24-18" fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round" opacity=".6"/>',
  '<circle cx="120" cy="120" r="50" fill="#f4c26a"/><path d="M76 108q44 12 88-6M72 130q48 12 94-4" stroke="#e09a48" stroke-width="8" fill="none"/><path d="M48 150c-40 34 46 18 96-14s70-72 26-58" fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round"/><circle cx="48" cy="58" r="4" fill="#fff"/><circle cx="196" cy="186" r="5" fill="#fff"/>',
  '<path d="M120 116v92" stroke="#4d8a43" stroke-width="9"/><path d="M120 190q-44 0-46-36 40 0 46 36zM120 176q40-4 44-38-38 2-44 38z" fill="#5fa650"/><g fill="#fff"><circle cx="120" cy="62" r="22"/><circle cx="154" cy="86" r="22"/><circle cx="141" cy="124" r="22"/><circle cx="99" cy="124" r="22"/><circle cx="86" cy="86" r="22"/></g><circle cx="120" cy="97" r="20" fill="#f5b52e"/>',
  '<rect x="44" y="84" width="152" height="104" rx="18" fill="#39404f"/><path d="M92 84l12-22h36l12 22z" fill="#39404f"/><path d="M44 108h152v16H44z" fill="#c9a06c"/><circle cx="120" cy="136" r="38" fill="#e8ebf0"/><circle cx="120" cy="136" r="27" fill="#28344c"/><circle cx="110" cy="126" r="9" fill="#8ec4f0"/><circle cx="178" cy="98" r="6" fill="#f2695c"/>',
  '<path d="M50 158h140l-24 40H74z" fill="#c45a3c"/><path d="M116 44h8v114h-8z" fill="#7a5238"/><path d="M112 52v96H52z" fill="#fff"/><path d="M130 70v78h48z" fill="#ffe3b0"/><path d="M0 198q20-14 40 0t40 0 40 0 40 0 40 0 40 0v44H0z" fill="#3f86b5"/>',
  '<path d="M64 118q0-60 56-60t56 60v14H64z" fill="#e5584a"/><path d="M92 132h56l-5 64q-23 14-46 0z" fill="#fff3dd"/><circle cx="96" cy="94" r="12" fill="#fff"/><circle cx="138" cy="82" r="9" fill="#fff"/><circle cx="150" cy="114" r="11" fill="#fff"/><circle cx="116" cy="118" r="6" fill="#fff"/>',
]

/**
 * Positions 0 to 39 are people, 40 to 51 animals and 52 to 59 things. The steps in the export
 * below depend on this length.
 */
const portraits = [
  ...Array.from({ length: 40 }, (_, i) => person(i)),
  ...creatures.map(animal),
  ...things,
]

/** Sixty profile pictures: people, animals and things. */
export const avatars = portraits.map((_, i) => {
  // Steps of 7 through ten skies visit all of them before one returns: 0, 7, 4, 1, 8 and so on.
  // With a number of skies that is divisible by 7, some would never be used.
  const [from, to] = skies[i * 7 % skies.length]!
  // 23 and 60 have no common factor, so each portrait is used exactly once, with the kinds mixed:
  // pictures 0, 1, 2 and 5 show portraits 0, 23, 46 and 55, which are two people, an animal and a
  // thing. If the number of portraits became a multiple of 23, some would repeat and others be
  // left out.
  return svg(240, `<defs>${gradient('g', from, to)}</defs><path fill="url(#g)" d="M0 0h240v240H0z"/>${portraits[i * 23 % portraits.length]}`)
})
