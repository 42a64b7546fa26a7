/*
 * Draws the demo's pictures as SVG text and returns them by file name, along with one video from
 * disk. Small helpers return fragments that are joined as strings, all on a square of 320 units,
 * and the pictures are put together once, when the module loads.
 */
import { readFile } from 'node:fs/promises'

const svg = (ground: string, drawing: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 320" width="640" height="640"><path d="M0 0h320v320H0z" fill="${ground}"/>${drawing}</svg>`

const shoulders = (skin: string) =>
  `<g fill="${skin}"><circle cx="160" cy="110" r="54"/><path d="M44 320c0-96 40-140 116-140s116 44 116 140z"/></g>`
/**
 * back.svg and relieved.svg have it at the same spot, with the radius going from 38 to 12.
 */
const sore = (x: number, y: number, radius: number) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="#e5484d" opacity=".45"/>`
/**
 * `x` is the left edge of a foot 76 wide. Feet at 70 and 174 leave 70 free on both sides.
 */
const sole = (x: number) =>
  `<g fill="#ecc9ac"><rect x="${x}" y="96" width="76" height="180" rx="38"/><circle cx="${x + 22}" cy="72" r="16"/><circle cx="${x + 56}" cy="78" r="12"/></g>`

const pictures: Record<string, string> = {
  'portrait.svg': svg('#fbe9ec', shoulders('#d98c9d')),
  'man.svg': svg('#e4ecfa', shoulders('#7f9ccf')),
  'back.svg': svg('#f6efe7', shoulders('#ecc9ac') + sore(222, 228, 38)),
  'feet.svg': svg('#e9f0f6', sole(70) + sole(174) + sore(108, 160, 22) + sore(212, 160, 22)),
  'relieved.svg': svg('#e8f6ef', shoulders('#ecc9ac') + sore(222, 228, 12)),
  'receipt.svg': svg(
    '#e4e0d8',
    '<path d="M80 30h160v260l-20-12-20 12-20-12-20 12-20-12-20 12-20-12-20 12z" fill="#fff"/><path d="M124 66h72M104 116h112M104 146h80M104 176h112M164 226h52" stroke="#9aa3b5" stroke-width="8"/>',
  ),
  'desk.svg': svg(
    '#dfe5ee',
    `<g transform="translate(20 70) scale(.55)">${shoulders('#8791a4')}</g><path d="M0 230h320v90H0z" fill="#b9a488"/><path d="M210 150h80v60h-30v20h-20v-20h-30z" fill="#3a4254"/>`,
  ),
}

/** Replaces the server of the stores' pictures and videos. */
export async function medium(name: string) {
  // The own-property check keeps inherited names such as `toString` from passing as pictures.
  if (Object.hasOwn(pictures, name))
    return { type: 'image/svg+xml', body: new TextEncoder().encode(pictures[name]) }
  // One fixed name is accepted, so a requested name never becomes part of a path.
  if (name !== 'clip.webm') return undefined
  return { type: 'video/webm', body: new Uint8Array(await readFile(new URL('./clip.webm', import.meta.url))) }
}
