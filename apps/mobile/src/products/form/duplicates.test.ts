import { expect, it } from 'vitest'
import { openTestShop, SHIRT, SHOP } from '../../bookkeeping/testShop'
import { recordsOf } from '../../database/models'
import { findProductCodeConflict } from '../../queries/products/codeConflict'
import { findProductBarcodeMatches } from './barcodeMatches'
import {
  acknowledgeBarcodeDuplicate,
  barcodeDuplicateIdle,
  clearDuplicate,
  dismissModal,
  duplicateCodeIdle,
  inlineMessage,
  reportBarcodeDuplicate,
  reportDuplicate,
} from './notices'

const database = await openTestShop()
const { tenantId } = SHOP

it.each([
  [' a1', [], undefined, 'archive'],
  ['A1', [], SHIRT, undefined],
  ['K 5', ['k5'], undefined, 'sibling'],
  ['A2', ['A3'], undefined, undefined],
])('the code %j is taken, beside %j', async (code, siblingCodes, edited, source) => {
  const question = { database, tenantId, code, siblingCodes, excludeProductBusinessId: edited }
  expect((await findProductCodeConflict(question))?.source).toBe(source)
})

it('names who has a barcode, however it was scanned', async () => {
  const [shirt] = await recordsOf(database, 'products').query().fetch()
  await database.write(async () => {
    await shirt?.update((row) => Object.assign(row, { barcode: '0012345678905' }))
  })
  const siblingDrafts = [
    { code: 'K5', barcode: '012345678905' },
    { code: 'K6', barcode: '6901234567892' },
  ]
  const question = { database, tenantId, barcode: '012345678905', siblingDrafts }
  const matches = await findProductBarcodeMatches(question)
  expect(matches.map(({ code, source }) => [code, source])).toEqual([
    ['A1', 'archive'],
    ['K5', 'cart'],
  ])
  const others = { ...question, excludeProductBusinessId: SHIRT, siblingDrafts: [] }
  expect(await findProductBarcodeMatches(others)).toEqual([])
})

it('interrupts the user once for a code, and goes on saying it at the field', () => {
  const report = (code: string) => ({ code, message: `${code} 重复`, notify: true })
  const told = reportDuplicate(duplicateCodeIdle(), report('K1'))
  expect(told.kind).toBe('modalShown')
  const again = reportDuplicate(dismissModal(told), report('K1'))
  expect([again.kind, inlineMessage(again)]).toEqual(['inlineConflict', 'K1 重复'])
  expect(reportDuplicate(again, report('K2')).kind).toBe('modalShown')
  const forgotten = clearDuplicate(again, { resetAck: true })
  expect(reportDuplicate(forgotten, report('K1')).kind).toBe('modalShown')
})

it('tells of a barcode until the user has seen it', () => {
  const matches = [{ productBusinessId: SHIRT, code: 'A1', source: 'archive' }] as const
  const shown = reportBarcodeDuplicate(barcodeDuplicateIdle(), { barcode: 'B', matches })
  expect(reportBarcodeDuplicate(shown, { barcode: 'B', matches: [...matches] })).toBe(shown)
  const seen = acknowledgeBarcodeDuplicate(shown)
  expect(reportBarcodeDuplicate(seen, { barcode: 'B', matches })).toBe(seen)
  expect(reportBarcodeDuplicate(seen, { barcode: 'C', matches }).kind).toBe('shown')
})
