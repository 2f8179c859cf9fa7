/*
 * Tests the settings routes on one shared business: settings kept for each shop, late changes, and
 * who may read or write. All settings of a business are stored in one object, so several tests
 * check that writing one leaves the others alone. The expectations go through the shared parsers
 * where the shape of the whole answer matters.
 */
import { parsePurchasePricingSettings, parseSystemPrintSettings } from '@corvane/shared/records'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SignedIn } from '../accounts/signIn'
import { openTestBusiness, type TestBusiness } from './testBusiness'

let business: TestBusiness

beforeAll(async () => {
  business = await openTestBusiness()
})

afterAll(() => business.server.close())

it('each shop makes its prices its own way', async () => {
  const { server, owner, firstShop, secondShop } = business
  const exchange = async (method: string, shopId: string, body?: unknown) => {
    // The same owner asks each time; the header alone decides which shop's prices are meant.
    const question = { token: owner.token, headers: { 'x-shop-id': shopId }, body }
    const path = '/api/system/purchase-pricing-settings'
    return parsePurchasePricingSettings(await server.ask(method, path, question))
  }
  const first = { markupRatePercent: 30, tailDigit: 9 }
  const second = { markupRatePercent: 80, tailDigit: null }
  expect(await exchange('GET', firstShop)).toMatchObject({ configured: false })
  // At once: neither may undo the other.
  await Promise.all([exchange('PUT', firstShop, first), exchange('PUT', secondShop, second)])
  expect(await exchange('GET', firstShop)).toEqual({ ...first, configured: true })
  expect(await exchange('GET', secondShop)).toEqual({ ...second, configured: true })
})

it('a change that had to wait for a network gives way to what was set after it', async () => {
  const { ask, owner } = business
  const path = '/system/pack-unit-settings'
  const enable = (enabled: boolean, editedAgo = 0) =>
    ask(owner, 'PUT', `${path}?editedAgo=${editedAgo}`, { enabled })
  await enable(true)
  // This edit claims to be a minute old, so it is older than the one just stored. It isn't
  // refused: the answer holds the value that was kept, from which the device can correct itself.
  expect(await enable(false, 60_000)).toMatchObject({ data: { enabled: true } })
  expect(await ask(owner, 'GET', path)).toMatchObject({ data: { enabled: true } })
  // The same edit without a delay is the newest and is applied.
  expect(await enable(false)).toMatchObject({ data: { enabled: false } })
})

it('a setting holds for the whole business and no other, and only some may change it', async () => {
  const { ask, owner, clerk, stranger } = business
  const path = '/system/print-settings'
  const print = { salesReceiptFooterContact: '微信同号', showProductBarcode: false }
  const read = async (who: SignedIn) => parseSystemPrintSettings(await ask(who, 'GET', path))
  expect(await ask(clerk, 'PUT', path, print)).toMatchObject({ status: 403 })
  expect(await ask(owner, 'PUT', path, print)).toMatchObject({ data: print })
  expect(await read(clerk)).toMatchObject(print)
  // The stranger belongs to another business, so what the owner has just set must not show here.
  expect(await read(stranger)).toMatchObject({ salesReceiptFooterContact: '' })

  // One character over the limit of 500.
  const tooLong = { salesReceiptFooterContact: '长'.repeat(501) }
  expect(await ask(owner, 'PUT', path, tooLong)).toMatchObject({
    status: 400,
    message: '销售单底部信息最多 500 个字符',
  })
  await ask(owner, 'PUT', '/system/pack-unit-settings', { enabled: true })
  expect(await ask(clerk, 'GET', '/system/pack-unit-settings')).toMatchObject({
    data: { enabled: true },
  })
  // Switching the pack unit setting rewrote the shared object, and the print settings must have
  // survived it.
  expect(await read(clerk)).toMatchObject(print)
})
