/*
 * Takes a spoken sale through the shop's own server: the page sends sound over a websocket, the
 * server passes it to a small local recogniser, and the fixed text that it returns becomes a sale.
 * The recogniser keeps each body it receives for the check at the end.
 */
import { createServer } from 'node:http'
import type { Page } from '@playwright/test'
import { openBrowserProfile } from '../../../../../tools/browserProfile'
import { expect, test } from '../../../../../tools/browserTest'
import { button } from '../../app/browserTests/signInSteps'
import { openShopWith } from '../../app/browserTests/stockOnServer'

test('what the server’s recogniser hears becomes a sale', async ({ ownServer: { start } }) => {
  const heard: string[] = []
  const recogniser = createServer(async (request, response) => {
    // latin1 makes one character of each byte, so a body with sound in it can still be searched
    // for text.
    heard.push(Buffer.concat(await request.toArray()).toString('latin1'))
    response.end('{"text":"T1003两件"}')
  })
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => recogniser.listen(0, resolve))
  const address = recogniser.address()
  const url = `http://localhost:${typeof address === 'object' && address?.port}`
  const { url: shop } = await start({ speechModel: { url, model: 'stand-in', key: 'key' } })
  const device = await openBrowserProfile(shop)
  const page = await device.openPage()
  await openShopWith(page, 'T1003')
  // Comes after the shop has opened, since what evaluate changes is lost when a page loads anew.
  await pretendMicrophone(page)
  await button(page, '语音开单').hover()
  // Awaited only after the press, but set up before it, or the socket could open unnoticed.
  const listening = page.waitForEvent('websocket')
  await page.mouse.down()
  // The button stays down until a binary frame has gone out, so there is sound to recognise; text
  // frames do not count.
  await (await listening).waitForEvent('framesent', ({ payload }) => typeof payload !== 'string')
  await page.mouse.up()
  const card = page.getByTestId('screen-agent-decision-card-wrap')
  await card.getByText('T1003', { exact: true }).click()
  await expect(page.getByText('1款 · 2件')).toBeVisible()
  await button(page, '确认开单').click()
  await expect(page.getByText('开单成功')).toBeVisible()
  expect(heard).toEqual([expect.stringContaining('speech.webm')])
  await device.close()
  recogniser.close()
})

/** It hums. */
async function pretendMicrophone(page: Page): Promise<void> {
  await page.context().grantPermissions(['microphone'])
  await page.evaluate(`navigator.mediaDevices.enumerateDevices = async () => [{ kind: 'audioinput' }]
  navigator.mediaDevices.getUserMedia = async () => {
    const audio = new AudioContext()
    const microphone = audio.createMediaStreamDestination()
    const hum = audio.createOscillator()
    hum.connect(microphone)
    hum.start()
    return microphone.stream
  }`)
}
