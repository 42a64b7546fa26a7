/**
 * Writes a size in the largest unit that it fills; `find` needs the units largest first.
 */
const units = [
  ['GB', 1024 ** 3],
  ['MB', 1024 ** 2],
  ['KB', 1024],
] as const

/** "512B", "1.50KB" */
export function formatSize(size: number) {
  const bytes = Math.floor(size)
  const unit = units.find(([, least]) => bytes >= least)
  return unit ? (bytes / unit[1]).toFixed(2) + unit[0] : `${bytes}B`
}
