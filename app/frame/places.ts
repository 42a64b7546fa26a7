import { nextTick, watch } from 'vue'
import { topLayer, topPage } from './stack'

/*
 * A reload can move another button under a finger that is already on its way. So right before each reload, this remembers
 * where the controls stand. A tap that comes right after it, and hits a control that has moved there, was meant for the one
 * that stood there before.
 */

/** What acts on a tap. A tap may redraw what stands inside of it; the control itself is still the same. */
export const CONTROLS = [
  'button',
  'label',
  ...['button', 'tab', 'checkbox', 'radio', 'switch'].map((role) => `[role=${role}]`),
].join()

/** What takes the taps. */
export const surfaceNow = () => topLayer() ?? topPage()
/** The same as the screen shows it, while a change isn't drawn yet. */
let drawn: unknown
watch(surfaceNow, (surface) => (drawn = surface), { flush: 'post' })

/** Changes that follow each other more quickly than this are one to the user. */
const AT_ONCE = 100
/** A change so soon after a tap is what the user waits for. */
const EXPECTED = 500
/** Undefined until the app takes taps. */
let tappedAt: number | undefined
export function followTaps() {
  tappedAt = -Infinity
  addEventListener('pointerup', () => (tappedAt = performance.now()), { capture: true })
}

type Place = { control: Element; box: DOMRect }
/** What the screen showed before a reload. */
interface Picture {
  time: number
  surface: unknown
  places: Place[]
  /** The controls that no reload has moved since. */
  still: Set<Element>
}
let pictures: Picture[] = []

/**
 * The controls in view; one that lies in another comes after it. What lies outside isn't looked into: the browser may not
 * even have laid it out.
 */
function placesIn(element: Element): Place[] {
  const box = element.getBoundingClientRect()
  const isDrawn = box.width > 0 && box.height > 0
  if (isDrawn && (box.bottom < 0 || box.top > innerHeight)) return []
  const within = [...element.children].flatMap(placesIn)
  return isDrawn && element.matches(CONTROLS) ? [{ control: element, box }, ...within] : within
}

function takePicture(time: number): Picture {
  const shell = document.querySelector(`.page-shell[data-route="${topPage()?.route}"]:not([inert])`)
  const places = shell ? placesIn(shell) : []
  return { time, surface: drawn, places, still: new Set(places.map(({ control }) => control)) }
}

/** Whether a control is still where it stood. */
function isStill({ control, box }: Place) {
  const { left, top } = control.getBoundingClientRect()
  return control.isConnected && left === box.left && top === box.top
}

/** Remembers where the page's controls stand. Called right before a reload changes what is shown. */
export async function notePlaces() {
  const time = performance.now()
  if (tappedAt === undefined || time - tappedAt < EXPECTED) return
  pictures = pictures.filter((one) => time - one.time < 1000)
  const last = pictures.at(-1)
  const picture = last && time - last.time < AT_ONCE ? last : takePicture(time)
  if (picture !== last) pictures.push(picture)
  const before = [...picture.still].map((control) => ({ control, box: control.getBoundingClientRect() }))
  // The change is only under way after the first of these, and done after the second.
  await nextTick()
  await nextTick()
  for (const place of before) if (!isStill(place)) picture.still.delete(place.control)
}

/** After a tap, the user expects what it has changed, and looks again. */
export const forgetPlaces = () => void (pictures = [])

/** True if another control of the page stood here less than `ms` ago: the finger was on its way there. */
export const hasMovedHere = (hit: Element, { x, y, timeStamp }: MouseEvent, ms: number) =>
  !!hit.closest('.page-shell') &&
  pictures.some(({ time, surface, places, still }) => {
    if (timeStamp - time > ms || surface !== surfaceNow() || still.has(hit)) return false
    const isHere = ({ box }: Place) => x >= box.left && x <= box.right && y >= box.top && y <= box.bottom
    const was = places.findLast((place) => !still.has(place.control) && isHere(place))?.control
    // A control that was only drawn anew is another element with the same words, and the former one is gone.
    return !!was && was !== hit && (was.isConnected || was.textContent !== hit.textContent)
  })
