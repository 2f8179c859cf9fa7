/** Ids like "sales-handoff-mb2k9x1c-1", unique while the application runs. */
export function createHandoffIds(): (prefix: string) => string {
  let count = 0
  return (prefix) => {
    count += 1
    return `${prefix}-${Date.now().toString(36)}-${count.toString(36)}`
  }
}
