/** Longest wait for a ticket that never stops moving. */
const LONGEST_WAIT_MS = 1500
const QUIET_MS = 120

/** Waits until a view has stopped changing its size. */
export function createStableLayoutWaiter() {
  let settle = () => {}
  let quiet: ReturnType<typeof setTimeout> | undefined
  const settled = new Promise<void>((resolve) => {
    settle = resolve
  })
  const longest = setTimeout(settle, LONGEST_WAIT_MS)
  return {
    onLayout: () => {
      clearTimeout(quiet)
      quiet = setTimeout(settle, QUIET_MS)
    },
    wait: async (): Promise<void> => {
      await settled
      clearTimeout(quiet)
      clearTimeout(longest)
    },
  }
}
