/** Compares two dotted versions, part by part as whole numbers: -1 when a is older, 1 when it is newer, else 0. */
export function versionContrast(a: string, b: string): -1 | 0 | 1 {
  const ofA = a.split('.')
  const ofB = b.split('.')
  for (let place = 0; place < Math.max(ofA.length, ofB.length); place++) {
    const [left, right] = [parseInt(ofA[place] ?? '0', 10), parseInt(ofB[place] ?? '0', 10)]
    if (left < right) return -1
    if (left > right) return 1
  }
  return 0
}
