/** For browser tests: stands for the recogniser of the browser, which needs a microphone and somebody's cloud. */

import { expect, type Locator, type Page } from '@playwright/test'

/** From now on all that is said on the page sounds like this, with a pause behind each phrase. */
export async function hearAlways(page: Page, ...phrases: string[]): Promise<void> {
  const results = phrases.map((transcript) => [{ transcript }])
  await page.context().grantPermissions(['microphone'])
  await page.evaluate(`globalThis.SpeechRecognition = class {
    start() { this.onresult({ results: ${JSON.stringify(results)} }) }
    stop() { this.onend() }
    abort() {}
  }
  navigator.mediaDevices.enumerateDevices = async () => [{ kind: 'audioinput' }]`)
}

/** A finger rests on the field. */
export async function speakInto(page: Page, field: Locator): Promise<void> {
  const { x = 0, y = 0 } = (await field.boundingBox()) ?? {}
  const touches = [{ identifier: 0, clientX: x + 5, clientY: y + 5 }]
  await field.dispatchEvent('touchstart', { touches, changedTouches: touches })
  await expect(page.getByTestId('voice-recording-banner')).toBeVisible()
  await field.dispatchEvent('touchend', { touches: [], changedTouches: touches })
}
