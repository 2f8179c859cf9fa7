/*
 * Opens a panel of the gallery by keyboard, moves through it with Tab, closes it with Escape and
 * expects the focus back on the opener.
 */
import { expect, test } from '../../../../../tools/browserTest'

test('the keys stay in an open panel, and what it covers can be reached again afterwards', async ({
  page,
}) => {
  await page.goto('/#/gallery')
  // Going to an address that differs only in its hash does not load the page anew.
  await page.reload()
  await page.getByRole('button', { name: '面板' }).click()
  const opener = page.getByRole('button', { name: '向上打开' })
  const panel = page.getByRole('dialog', { name: '筛选' })
  const close = panel.getByRole('button', { name: '关闭' })
  await opener.focus()
  await page.keyboard.press('Enter')
  await expect(panel).toBeFocused()
  // Forwards or backwards, the focus comes back to the close button.
  for (const key of ['Tab', 'Tab', 'Shift+Tab']) {
    await page.keyboard.press(key)
    await expect(close).toBeFocused()
  }
  await page.keyboard.press('Escape')
  await expect(panel).toBeHidden()
  await expect(opener).toBeFocused()
})
