/** Waits for the work, but no longer than this; the work itself goes on. Fails when the work fails in time. */
export async function waitAtMost(patienceMs: number, work: Promise<unknown>): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const impatience = new Promise((resolve) => {
    timer = setTimeout(resolve, patienceMs)
  })
  try {
    await Promise.race([work, impatience])
  } finally {
    clearTimeout(timer)
  }
}
