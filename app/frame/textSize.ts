/** Beyond this the texts of a tile need more than the slack that it has. */
const SLACK = 1.08

/**
 * A phone can be set to draw every text larger. Grids of tiles with a fixed size take these properties to grow with it:
 * `--text-zoom` is the factor, `--tile-columns` and `--operation-columns` are what then fits side by side.
 */
export function followTextSize() {
  const probe = document.body.appendChild(document.createElement('div'))
  probe.style.cssText = 'position: absolute; visibility: hidden; font-size: 100px; line-height: 100px'
  probe.textContent = '字'
  const zoom = probe.offsetHeight / 100 || 1
  probe.remove()
  const { style } = document.documentElement
  style.setProperty('--text-zoom', String(zoom))
  style.setProperty('--tile-columns', zoom > SLACK ? '2' : '3')
  style.setProperty('--operation-columns', zoom > SLACK ? '4' : '5')
}
