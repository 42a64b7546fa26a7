/** Which of two versions is older: -1 the first, 1 the second, 0 neither. Numbers that one of them lacks count as 0. */
export function compareVersion(a: string, b: string): number {
  const [first, second] = [a, b].map((version) => version.split('.').map(Number)) as [number[], number[]]
  for (let i = 0; i < Math.max(first.length, second.length); i++) {
    const difference = (first[i] ?? 0) - (second[i] ?? 0)
    if (difference) return Math.sign(difference)
  }
  return 0
}
