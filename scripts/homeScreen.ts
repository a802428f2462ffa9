/*
 * Makes the app installable: the build draws PNG icons from one SVG logo and writes them with a
 * manifest, and each HTML page gets links to the manifest and the Apple icon. The file names carry
 * no hash, because manifest and links refer to them by fixed addresses.
 */
import { readFile } from 'node:fs/promises'
import sharp from 'sharp'
import type { Plugin } from 'vite'

const logo = new URL('../src/static/logo.svg', import.meta.url)
const ground = '#f8f8f8'

/** `full`: without rounded corners, since phones cut the icon into their own shape. */
const icons = [
  { name: 'icon-192', size: 192 },
  { name: 'icon-512', size: 512 },
  { name: 'icon-full', size: 512, full: true },
  { name: 'icon-apple', size: 180, full: true },
]

/**
 * The addresses under `icons` must match the names in the list above, with "static/" before them.
 * The Apple icon is missing here because its own link tag names it.
 */
const manifest = {
  id: '/',
  name: 'Orvane',
  short_name: 'Orvane',
  description: '和朋友聊天，看看身边的人',
  lang: 'zh-CN',
  start_url: '/',
  display: 'standalone',
  orientation: 'portrait',
  background_color: ground,
  theme_color: ground,
  icons: [
    { src: '/static/icon-192.png', sizes: '192x192', type: 'image/png' },
    { src: '/static/icon-512.png', sizes: '512x512', type: 'image/png' },
    { src: '/static/icon-full.png', sizes: '512x512', type: 'image/png', purpose: 'maskable' },
  ],
}

/** Adds a web app manifest and its icons, so that the app can be installed on a phone's home screen. */
export function homeScreen(): Plugin {
  return {
    name: 'home-screen',
    apply: 'build',
    async generateBundle() {
      const rounded = await readFile(logo, 'utf8')
      for (const { name, size, full } of icons) {
        // Without `rx` the corners are square. Only the first one with a whole number is removed,
        // so the logo's background must have it.
        const drawing = full ? rounded.replace(/ rx="\d+"/, '') : rounded
        // Only the width is given and the height follows the drawing, so the declared square sizes
        // need a square logo.
        const source = await sharp(Buffer.from(drawing)).resize(size).png({ compressionLevel: 9 }).toBuffer()
        this.emitFile({ type: 'asset', fileName: `static/${name}.png`, source })
      }
      this.emitFile({ type: 'asset', fileName: 'manifest.webmanifest', source: JSON.stringify(manifest) })
    },
    transformIndexHtml: () => [
      { tag: 'link', attrs: { rel: 'manifest', href: '/manifest.webmanifest' }, injectTo: 'head' },
      { tag: 'link', attrs: { rel: 'apple-touch-icon', href: '/static/icon-apple.png' }, injectTo: 'head' },
    ],
  }
}
