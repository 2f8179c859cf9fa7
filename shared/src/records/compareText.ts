/** The same order on every device, whatever its language. */
export function compareByCodeUnits(a: string, b: string): number {
  if (a === b) return 0
  return a < b ? -1 : 1
}
