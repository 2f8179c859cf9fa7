import type { Page } from '@playwright/test'

const GAP_MS = 5

/** As a scanner types. The browser is told when each key came: on a busy machine it would take them for fingers'. */
export async function scan(page: Page, code: string): Promise<void> {
  const device = await page.context().newCDPSession(page)
  let timestamp = Date.now() / 1000
  for (const text of [...code, '\r']) {
    timestamp += GAP_MS / 1000
    const key = { key: text === '\r' ? 'Enter' : text, timestamp }
    await device.send('Input.dispatchKeyEvent', { type: 'keyDown', text, ...key })
    await device.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key })
  }
  await device.detach()
}
