import type { Page } from '@playwright/test'

/**
 * Lets this page alone believe in another day. `page.clock` would stay with the tests that share its browser, and
 * lists that go by the speed of a scroll leave gaps under it.
 */
export async function pretendToday(page: Page, day: Date): Promise<void> {
  await page.addInitScript(replaceToday, day.getTime())
  await page.evaluate(replaceToday, day.getTime())
}

function replaceToday(now: number): void {
  const RealDate = Date
  globalThis.Date = new Proxy(RealDate, {
    construct: (_, given: [number]) => (given.length ? new RealDate(...given) : new RealDate(now)),
    get: (_, key) => (key === 'now' ? () => now : Reflect.get(RealDate, key)),
  })
}
