let count = 0

/** Like "sales-handoff-mb2k9x1c-1", unique while the application runs. */
export function nextHandoffId(prefix: string): string {
  count += 1
  return `${prefix}-${Date.now().toString(36)}-${count.toString(36)}`
}
