/** The colours of a chart's parts, in their order. */
export const chartColours = [
  '#2463eb',
  '#12a678',
  '#f59a23',
  '#8d54b0',
  '#e5484d',
  '#36b3d3',
  '#98a1b3',
  '#e27bb1',
  '#9a9d1c',
]

/**
 * Gives each part its colour. Call this before empty parts are left out, so that a part has the same colour in every
 * period.
 */
export const coloured = <Part extends object>(parts: Part[], colours = chartColours) =>
  parts.map((part, place) => ({ ...part, colour: colours[place]! }))

/** The diameter of a ring in pixels. */
export const RING = 132
