import type { Page } from '@playwright/test'

/**
 * Lets this page alone believe in another day, whose hours pass as usual. `page.clock` would stay with the tests
 * that share its browser, and lists that go by the speed of a scroll leave gaps under it.
 */
export async function pretendToday(page: Page, day: Date): Promise<void> {
  const shift = day.getTime() - Date.now()
  await page.addInitScript(shiftClock, shift)
  await page.evaluate(shiftClock, shift)
}

function shiftClock(shift: number): void {
  const RealDate = Date
  const now = () => RealDate.now() + shift
  globalThis.Date = new Proxy(RealDate, {
    construct: (_, given: [number]) =>
      given.length ? new RealDate(...given) : new RealDate(now()),
    get: (_, key) => (key === 'now' ? now : Reflect.get(RealDate, key)),
  })
}
