/*
 * Speaks to the assistant on the confirmation screen and checks what becomes of the rows. The real
 * hook runs on a test database, and each sentence passes through the test agent, which works on a
 * snapshot of the rows as last drawn. Edits and matches arrive asynchronously, so most results are
 * waited for. The tests speak several sentences in a row, and later figures build on earlier ones.
 */
import { buildPendingOcrRows, parsePurchaseOcrTable } from '@corvane/shared/recognition'
import { tableOf } from '@corvane/shared/recognition/testTable'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it, vi } from 'vitest'
import { NO_WORDS } from '../../../../server/src/assistant/reading/words/words'
import { askRulesOf, openTestAgent } from '../../agent/testAgent'
import { openTestShop, SHOP, SUPPLIER } from '../../bookkeeping/testShop'
import { storeRows } from '../../database/testDatabase'
import { openTestScreen } from '../../platform/testScreen'
import { createPartnerQuoteRepository } from '../../queries/partners/tradeFacts'
import { mobileContainer } from '../../services/container'
import { buildOcrConfirmSnapshot, type OcrConfirmSnapshotPorts } from './agentSnapshot'
import { useOcrConfirm } from './useOcrConfirm'

/**
 * Hoisted because vi.mock is moved above the imports, and its factory refers to this. The database
 * is read at each call, so the one that beforeEach opens is found.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../services/session/useSessionShop', () => ({ useSessionShop: () => SHOP }))

beforeEach(async () => {
  const database = await openTestShop()
  device.database = database
  mobileContainer.register('PARTNER_QUOTE_REPOSITORY', () => createPartnerQuoteRepository(database))
  // Two products share the number 3001, so that number alone can't settle which is meant. None of
  // the codes on the slip is in stock.
  const stored = { tenant_id: SHOP.tenantId, is_latest: true, status: 'active' }
  const product = (code: string) => ({ ...stored, business_id: code, code, spec_mode: 'single' })
  await storeRows(database, { products: ['2001', '3001__衬衫', '3001__长裤'].map(product) })
})

async function openSlip(rights: Partial<OcrConfirmSnapshotPorts> = {}) {
  const table = tableOf('款号|数量|单价', 'K1023|10|58', 'T88|4|45', 'W9|6|39.5')
  let id = 0
  const rows = buildPendingOcrRows(parsePurchaseOcrTable(table), () => `row ${++id}`)
  const slip = { rows, supplier: SUPPLIER, warnings: [], leftOut: 0 }
  const screen = openTestScreen(() => useOcrConfirm(slip))
  // Until the catalogue has answered for each row, selections are still pending, and a late answer
  // could change them in the middle of a test.
  const matched = await screen.until((now) => now.rows.every((row) => row.suggestion))
  // Read anew for each snapshot: a sentence must see what the one before it changed.
  const latest = () => screen.drawn.at(-1) ?? matched
  const getSnapshot = () => {
    const { search, bind, ...confirmation } = latest()
    // The rights come last, so a test can override any of these ports, such as the view of costs.
    return buildOcrConfirmSnapshot({
      ...confirmation,
      bind,
      searchProducts: search,
      canViewCosts: true,
      confirmDisabled: true,
      onConfirm: vi.fn(),
      onCancel: vi.fn(),
      ...rights,
    })
  }
  const read = () =>
    latest().rows.map(({ selection, quantity, unitPrice }) => [
      selection.type === 'existing' ? selection.selectedProduct.productCode : selection.type,
      quantity,
      unitPrice,
    ])
  const products = ['2001', '3001'].map((number) => ({ number, name: '' }))
  // Stands in for the reader of words: it names 2001 and 3001 whatever was said. The figures and
  // row numbers have to come from the rules.
  const ask = askRulesOf(async () => ({ ...NO_WORDS, products }))
  return { ...openTestAgent({ screenId: 'purchaseOcr', getSnapshot }, ask), getSnapshot, read }
}

it('gives a row the product that is named, with the figures that are said along', async () => {
  const { say, choose, view, read } = await openSlip()
  expect(await say('第一行是2001')).toEqual([])
  expect(view().flash?.message).toBe('已重新匹配商品并更新本行')
  // The five pieces wait with the open question and are applied once the product is chosen.
  expect(await say('第三行是3001，五件')).toEqual(['3001__衬衫', '3001__长裤'])
  await choose('3001__长裤')
  await vi.waitFor(() =>
    expect(read()).toEqual([
      ['2001', 10, 58],
      ['new', 4, 45],
      ['3001__长裤', 5, 39.5],
    ]),
  )
  await say('第二行是X999')
  expect(view().notice?.message).toBe('没有找到这款商品，请换个说法，或从库存选同款')
  // T88 and the second row are the same one, so both edits land there: 5 pieces at 60.
  await say('T88单价六十，第二行改成五件')
  await vi.waitFor(() => expect(read()[1]).toEqual(['new', 5, 60]))
  // Eighty may be pieces or money, so the user is asked instead of the row being changed.
  expect(await say('第二行改成八十')).toEqual([
    '第二行改成八十件',
    '第二行改成八十元',
    '都不是，我重新说',
  ])
})

it('takes what came for what was written', async () => {
  const { say, read } = await openSlip()
  await say('第一行八件，单价五十五')
  // One short of what was written: 4 − 1 = 3. What didn't come at all is skipped, with its figures
  // kept.
  await say('第二行少了一件，第三行没到')
  const expected = [
    ['new', 8, 55],
    ['new', 3, 45],
    ['skipped', 6, 39.5],
  ]
  await vi.waitFor(() => expect(read()).toEqual(expected))
  // An absolute count this time, so 2; the one more said next is added to it: 2 + 1 = 3.
  await say('第二行只到了两件')
  await vi.waitFor(() => expect(read()[1]).toEqual(['new', 2, 45]))
  await say('第二行还有一件')
  await vi.waitFor(() => expect(read()[1]).toEqual(['new', 3, 45]))
  await say('第二行价格不对，是四十二')
  await vi.waitFor(() => expect(read()[1]).toEqual(['new', 3, 42]))
})

it('leaves out what was skipped, and each other row in its place', async () => {
  const { say, view, read, getSnapshot } = await openSlip({ canViewCosts: false })
  // The third row keeps its number though the second goes in the same sentence: the 8 must not
  // land elsewhere.
  await say('删掉第二行，第三行改成八件')
  await vi.waitFor(() => expect(read().map(([type]) => type)).toEqual(['new', 'skipped', 'new']))
  expect(read()[2]).toEqual(['new', 8, 39.5])
  // A skipped row can't be named any more, and the third doesn't move up into its place.
  await say('第二行是2001')
  expect(view().notice?.message).toBe('列表中没有这件商品，请说货号或名称')
  await say('第三行是2001')
  await vi.waitFor(() => expect(read()[2]).toEqual(['2001', 8, 39.5]))
  const { operables } = getSnapshot()
  // Who may not see costs gets no price to operate on, though the rows still hold one.
  expect(operables.some(({ targetRef }) => targetRef.endsWith('/price'))).toBe(false)
  expect(operables.find(({ targetRef }) => targetRef === 'footer/confirm')?.enabled).toBe(false)
})
