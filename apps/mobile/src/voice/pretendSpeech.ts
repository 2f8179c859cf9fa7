/** For browser tests: stands for the recogniser of the browser, which needs a microphone and somebody's cloud. */

import type { Page } from '@playwright/test'

/** From now on all that is said on the page sounds like this. */
export async function hearAlways(page: Page, text: string): Promise<void> {
  await page.context().grantPermissions(['microphone'])
  await page.evaluate(`globalThis.SpeechRecognition = class {
    start() { this.onresult({ results: [[{ transcript: ${JSON.stringify(text)} }]] }) }
    stop() { this.onend() }
    abort() {}
  }
  navigator.mediaDevices.enumerateDevices = async () => [{ kind: 'audioinput' }]`)
}
