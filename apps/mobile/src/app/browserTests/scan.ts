import type { Page } from '@playwright/test'

const GAP_MS = 5

/**
 * As a scanner types, which may falter after the first key: the browser is told when each key came, and gets them all at
 * once. A busy machine is slower.
 */
export async function scan(page: Page, code: string, faltersForMs = 0): Promise<void> {
  const device = await page.context().newCDPSession(page)
  const begunAt = Date.now()
  const presses = [...code, '\r'].flatMap((text, index) => {
    const timestamp = (begunAt + index * GAP_MS + (index > 0 ? faltersForMs : 0)) / 1000
    const key = { key: text === '\r' ? 'Enter' : text, timestamp }
    return [
      device.send('Input.dispatchKeyEvent', { type: 'keyDown', text, ...key }),
      device.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key }),
    ]
  })
  await Promise.all(presses)
  await device.detach()
}
