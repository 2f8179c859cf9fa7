/*
 * Checks that an application already kept on the device still opens when another server answers at
 * its address with HTML for every request, as a hotel's network does.
 */
import { createServer } from 'node:http'
import { openBrowserProfile } from '../../../../../tools/browserProfile'
import { expect, test } from '../../../../../tools/browserTest'
import { isKept, readAddressOfCode } from '../browserTests/nextRelease'

test("a network that answers everything with a page of its own doesn't take the application's place", async ({
  ownServer: { start, stop },
}) => {
  const { url } = await start()
  const device = await openBrowserProfile(url, { serviceWorkers: 'allow' })
  const page = await device.openPage()
  const code = await readAddressOfCode(page)
  // The server may stop only once the code is kept, or the reloads would have nothing to fall back
  // on.
  await expect.poll(() => isKept(page, code), { timeout: 30_000 }).toBe(true)
  await stop()

  const hotel = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html').end('<h1>Welcome</h1><a href="/assets/stay">')
  })
  // The same port keeps the origin the same, so the browser applies what it has kept.
  await new Promise<void>((done) => hotel.listen(Number(new URL(url).port), '127.0.0.1', done))
  // What the first opening had kept would come at the second.
  for (const _opening of [1, 2]) {
    await page.reload()
    await expect(page.getByText('密码登录')).toBeVisible()
  }
  expect(await isKept(page, code)).toBe(true)
  await device.close()
  hotel.close()
})
