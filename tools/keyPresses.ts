import type { Page } from '@playwright/test'

/** Faster ones aren't told. */
const FRAME_MS = 16

/** Milliseconds from each press to the picture that shows it, as the browser itself tells them, the least first. */
export async function timeKeyPresses(page: Page, keys: string): Promise<readonly number[]> {
  await page.evaluate((durationThreshold) => {
    window.keyTimes = []
    // The default leaves out all below 104 ms.
    const presses = { type: 'event', durationThreshold }
    new PerformanceObserver((told) => {
      for (const { name, duration } of told.getEntries()) {
        if (name === 'keydown') window.keyTimes.push(duration)
      }
    }).observe(presses)
  }, FRAME_MS)
  for (const key of keys) {
    await page.keyboard.press(key)
    await page.waitForTimeout(250)
  }
  const times = await page.evaluate(() => window.keyTimes)
  const untold = Array.from({ length: keys.length - times.length }, () => FRAME_MS)
  return [...times, ...untold].sort((a, b) => a - b)
}

declare global {
  interface Window {
    keyTimes: number[]
  }
}
