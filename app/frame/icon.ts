import { h, type FunctionalComponent } from 'vue'

/** The SVG attributes of an icon's paths, by weight. */
export type Shapes = Record<string, Record<string, string>[]>

/**
 * Makes an icon's component. The build replaces each import of a Phosphor icon by a call of this: see
 * `scripts/icons.ts`.
 */
export function icon(shapes: Shapes) {
  const Icon: FunctionalComponent<{ weight?: string; size?: number | string; color?: string }> = ({
    weight = 'regular',
    size = '1em',
    color = 'currentColor',
  }) => {
    if (!shapes[weight]) console.error(`An icon is drawn ${weight}, but imported ${Object.keys(shapes)}`)
    const paths = shapes[weight] ?? Object.values(shapes)[0]!
    const frame = { viewBox: '0 0 256 256', width: size, height: size, fill: color }
    return h(
      'svg',
      frame,
      paths.map((path) => h('path', path)),
    )
  }
  Icon.props = ['weight', 'size', 'color']
  return Icon
}
