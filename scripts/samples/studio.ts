/*
 * Renders GLSL scenes in headless Chromium and returns encoded pictures. One browser page serves
 * the whole studio: `prepare` assembles a scene's source and passes it to the painter script
 * there, `paint` runs it, and `encode` fetches the result as a Buffer. Since they share that page,
 * `prepare` must come first, and work on two scenes must not overlap.
 */
import { readFileSync } from 'node:fs'
import { chromium } from '@playwright/test'
import type { Settings } from './pictures'

const read = (file: string) => readFileSync(new URL(file, import.meta.url), 'utf8')

/** Converts "#rrggbb" to linear light, which the scenes calculate with. */
function light(hex: string) {
  const parts = [1, 3, 5].map(at => (Number.parseInt(hex.slice(at, at + 2), 16) / 255) ** 2.2)
  return `vec3(${parts.map(part => part.toFixed(4)).join(', ')})`
}

function glsl(value: string | number | boolean) {
  // Keeps the decimal point: 1 becomes 1.00000, which GLSL reads as a float and not as an integer.
  if (typeof value === 'number')
    return value.toFixed(5)
  if (typeof value === 'boolean')
    return Number(value)
  return value.startsWith('#') ? light(value) : value
}

function withParts(scene: string): string {
  return read(`scenes/${scene}.glsl`).replace(/^#include (\w+)$/gm, (_, part) => withParts(part))
}

function source(scene: string, settings: Settings) {
  const set = Object.entries(settings).map(([name, value]) => `#define ${name} ${glsl(value)}\n`)
  // The defines stand before the scene, because the preprocessor replaces a name only in the lines
  // after its definition.
  return withParts('common') + set.join('') + withParts(scene)
}

export async function openStudio() {
  const browser = await chromium.launch({
    executablePath: '/usr/bin/chromium',
    args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist', '--disable-gpu-watchdog'],
  })
  const page = await browser.newPage()

  return {
    close: () => browser.close(),
    async prepare(scene: string, width: number, height: number, settings: Settings = {}) {
      await page.goto('about:blank')
      await page.addScriptTag({ content: read('painter.js') })
      await page.evaluate(`painter.prepare(${JSON.stringify(source(scene, settings))}, ${width}, ${height})`)
    },
    paint: (time: number, passes: number, grain: number) => page.evaluate(`painter.paint(${time}, ${passes}, ${grain})`),
    async encode(type: 'image/jpeg' | 'image/webp', quality: number) {
      return Buffer.from(await page.evaluate<string>(`painter.encode('${type}', ${quality})`), 'base64')
    },
  }
}
