/**
 * Draws a shop front as a self-contained SVG from a name and four colours. Each row of the table
 * supplies one shop, and its file field names the saved picture without taking part in the
 * drawing. Small helpers build the repeated pieces as strings, which are then joined from back to
 * front on a canvas of 760 by 570. Variety comes from the remainder of the index and not from
 * chance, so the same row gives the same text each time.
 */
export const shops = [
  { file: 'noodles', name: '老街面馆', wall: '#c9543c', awning: '#f7e3c0', door: '#6b2f22', goods: '#f0b24a' },
  { file: 'flowers', name: '半夏花店', wall: '#6f9f86', awning: '#f6f2e6', door: '#39584a', goods: '#ee7f9c' },
  { file: 'books', name: '拾光书屋', wall: '#3f5573', awning: '#e9c27c', door: '#25344b', goods: '#c9674a' },
  { file: 'bakery', name: '麦田烘焙', wall: '#e6b566', awning: '#fff7e6', door: '#8a5a2c', goods: '#c98545' },
  { file: 'fruit', name: '果然新鲜', wall: '#8fb84f', awning: '#fdf6d8', door: '#4a6b2a', goods: '#f28a2e' },
  { file: 'coffee', name: '转角咖啡', wall: '#7a5a48', awning: '#efe2d0', door: '#3f2b22', goods: '#d8b48a' },
  { file: 'restaurant', name: '家常菜馆', wall: '#a8433a', awning: '#f6e2b8', door: '#54211c', goods: '#e0a03c' },
  { file: 'garage', name: '修车洗车', wall: '#6c7a89', awning: '#f4d35e', door: '#2d3640', goods: '#3a3f46' },
  { file: 'salon', name: '美容美发', wall: '#c98fa6', awning: '#fdf0f4', door: '#6b3a50', goods: '#9a78c2' },
  { file: 'laundry', name: '家政洗衣', wall: '#7db4cf', awning: '#f2f9fc', door: '#2f5c75', goods: '#5a9bd4' },
  { file: 'market', name: '生鲜菜场', wall: '#b99a62', awning: '#f7f3dc', door: '#55482a', goods: '#5fa548' },
  { file: 'gym', name: '运动健身', wall: '#4a4f63', awning: '#f5f1ea', door: '#22252f', goods: '#f0743a' },
  { file: 'store', name: '便利店', wall: '#4f9d98', awning: '#fbf7e8', door: '#24504d', goods: '#e8604c' },
]

/**
 * Calls the function with 0 up to count - 1 and joins the results without a separator, so each
 * piece must be complete markup or path data on its own.
 */
const repeat = (count: number, draw: (i: number) => string) => Array.from({ length: count }, (_, i) => draw(i)).join('')

/** A shop front in the evening with a lit window. */
export function drawShop({ name, wall, awning, door, goods }: typeof shops[number]) {
  // Twelve stripes of 50 cover the 600 wide front from x = 80 to 680. The lower edge shifts by -11
  // for the first and +11 for the last, so the awning flares outwards. Even stripes take the
  // colour of the goods.
  const stripes = repeat(12, i => `<path d="M${80 + i * 50} 220h50l${(i - 5.5) * 2} 74a25 22 0 0 1-50 0z" fill="${i % 2 ? awning : goods}"/>`)
  // Odd rows move their upright joints by 30, half a brick: row 0 has them at 0, 60, 120 and row 1
  // at 30, 90, 150.
  const bricks = repeat(17, row => `<path d="M0 ${row * 26}h760" /><path d="${repeat(14, i => `M${i * 60 + row % 2 * 30} ${row * 26}v26`)}"/>`)
  // The remainders vary height, size and opacity. For i = 1 the circle sits 15 above the shelf
  // with radius 18 and opacity 0.61. It reaches 3 below the shelf's top edge, which the board
  // hides because it is drawn last.
  const shelf = (y: number) => `${repeat(9, i => `<circle cx="${142 + i * 35}" cy="${y - 13 - i * 7 % 5}" r="${13 + i * 5 % 6}" fill="${goods}" opacity="${1 - i * 3 % 4 * 0.13}"/>`)}<path d="M120 ${y}h320v7H120z" fill="${door}"/>`
  // Seven leaves turn about a point near the rim of the pot, from -66 to 66 degrees in steps of
  // 22.
  const plant = (x: number) => `<path d="M${x - 26} 494h52l-8 54h-36z" fill="#b5694a"/><g fill="#4f8a4a">${repeat(7, i => `<ellipse cx="${x}" cy="462" rx="10" ry="42" transform="rotate(${i * 22 - 66} ${x} 496)"/>`)}</g>`
  // Later shapes cover earlier ones, so the order matters: the goods lie between the glow and the
  // glare on the glass, and the lamps follow the evening shade so that it does not dim them. The
  // sign is 460 wide; a name of four characters takes about 296 of it.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="760" height="570" viewBox="0 0 760 570"><defs>`
    + `<linearGradient id="glow" x2="0" y2="1"><stop stop-color="#fff3c8"/><stop offset="1" stop-color="#f6c574"/></linearGradient>`
    + `<linearGradient id="shade" x2="0" y2="1"><stop stop-color="#1a2040" stop-opacity=".42"/><stop offset=".5" stop-color="#1a2040" stop-opacity="0"/><stop offset="1" stop-color="#1a1020" stop-opacity=".25"/></linearGradient>`
    + `<radialGradient id="lamp"><stop stop-color="#ffe9a8" stop-opacity=".75"/><stop offset="1" stop-color="#ffd070" stop-opacity="0"/></radialGradient></defs>`
    + `<path d="M0 0h760v570H0z" fill="${wall}"/><g stroke="#000" stroke-opacity=".1" stroke-width="3">${bricks}</g><path d="M0 530h760v40H0z" fill="#8d8579"/>`
    + `<path d="M80 240h600v290H80z" fill="${door}"/><path d="M108 270h344v220H108z" fill="url(#glow)"/>${shelf(400)}${shelf(470)}<path d="M278 270h6v220h-6zM108 270l90 0-90 130z" fill="#fff" opacity=".35"/>`
    + `<path d="M488 280h152v250H488z" fill="${wall}"/><path d="M506 298h116v150H506z" fill="url(#glow)"/><rect x="530" y="350" width="68" height="34" rx="5" fill="${door}"/><text x="564" y="375" font-size="22" fill="#fff" text-anchor="middle" font-family="sans-serif">营业</text><circle cx="514" cy="474" r="7" fill="#f0d9a0"/>`
    + `${stripes}<path d="M80 310h600v26H80z" opacity=".12"/><rect x="150" y="92" width="460" height="104" rx="14" fill="${door}"/><rect x="160" y="102" width="440" height="84" rx="9" fill="none" stroke="${awning}" stroke-width="3"/>`
    + `<text x="380" y="166" font-size="62" font-weight="bold" letter-spacing="12" fill="${awning}" text-anchor="middle" font-family="serif">${name}</text>`
    + `${plant(466)}${plant(706)}${plant(48)}<path d="M0 0h760v570H0z" fill="url(#shade)"/><circle cx="110" cy="150" r="130" fill="url(#lamp)"/><circle cx="650" cy="150" r="130" fill="url(#lamp)"/><circle cx="110" cy="150" r="14" fill="#fff6d0"/><circle cx="650" cy="150" r="14" fill="#fff6d0"/></svg>\n`
}
