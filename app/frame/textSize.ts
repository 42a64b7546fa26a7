/** Up to this factor the texts still fit into a tile. */
const LARGEST_FITTING = 1.08

/** The value of `--operation-columns`. */
export let operationColumns = 5

/**
 * A phone can be set to draw all text larger. Tiles of a fixed size grow with it by these CSS properties:
 * `--text-zoom` is the factor, `--tile-columns` and `--operation-columns` say how many then fit side by side.
 */
export function followTextSize() {
  const probe = document.body.appendChild(document.createElement('div'))
  probe.style.cssText = 'position: absolute; visibility: hidden; font-size: 100px; line-height: 100px'
  probe.textContent = '字'
  const zoom = probe.offsetHeight / 100 || 1
  probe.remove()
  const { style } = document.documentElement
  style.setProperty('--text-zoom', String(zoom))
  style.setProperty('--tile-columns', zoom > LARGEST_FITTING ? '2' : '3')
  if (zoom > LARGEST_FITTING) operationColumns = 4
  style.setProperty('--operation-columns', String(operationColumns))
}
