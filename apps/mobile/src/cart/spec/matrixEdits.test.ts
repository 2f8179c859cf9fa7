/*
 * Runs the editor commands on whole cart lines and checks the cells, the quantity, the focused
 * colour and the log that result. The lines are stored goods, a new purchase product and a new
 * product on a sale, because the commands take a different route for each. Commands within a test
 * build on each other, so the expected numbers depend on their order. The log is initialised anew
 * before each test, while registered tenant attributes have to be cleared by the test that sets
 * them.
 */
import { buildSkuAllocationKey, filledCells } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, expect, it } from 'vitest'
import { LogCollector } from '../../log/logCollector'
import { createEmptyPurchaseProductDraft } from '../purchaseDraft/draft'
import { applySalesDraftRetailEdits } from '../salesDraft/lineEdits'
import { salesDraftLine } from '../salesDraft/testDrafts'
import { registerTenantAttributes } from '../specFillers'
import { cellsOf, lineOf } from '../testLines'
import {
  applyAddColor,
  applyAddSize,
  applyDeleteColor,
  applyDeleteSize,
  applySetItemSpecMode,
  applyUpdateColorName,
  applyUpdateColorTotal,
  applyUpdateSizeName,
  applyUpdateSkuQuantity,
} from './matrixEdits'

/**
 * Each call builds a new line, so a test can compare a changed line with a fresh one. 黑 is locked,
 * 白 is not, and 白/M is left out.
 */
const multiLine = () =>
  lineOf({
    specMode: 'multi',
    skuState: matrixOf({ '黑/S': 1, '黑/M': 0, '白/S': 4 }, { lockedColorIds: ['黑'] }),
    quantity: 5,
  })

beforeEach(() => LogCollector.init())

it('counts whole pieces, and none below 0', () => {
  const line = multiLine()
  applyUpdateSkuQuantity(line, '黑', 'S', 2.5)
  applyUpdateSkuQuantity(line, '白', 'S', -1)
  expect(cellsOf(line.skuState, 'quantity')).toEqual({ '黑/S': 3, '黑/M': 0, '白/S': 0, '白/M': 0 })
  // The delta of 2 goes to both sizes of 黑: 3 becomes 5 and 0 becomes 2, which makes 7.
  applyUpdateColorTotal(line, '黑', 2)
  expect([line.quantity, cellsOf(line.skuState, 'quantity')['黑/M']]).toEqual([7, 2])
  applyUpdateColorTotal(line, '黑', -5)
  expect(line.quantity).toBe(0)
  // With the colour at 0, a further minus changes nothing, and the very same state object must
  // remain.
  const before = line.skuState
  applyUpdateColorTotal(line, '黑', -1)
  expect(line.skuState).toBe(before)
})

it('keeps the pieces of goods without colours when one of their colours is counted', () => {
  const line = lineOf({ quantity: 5 })
  // A 0 must not switch the line to counting cells; the 2 further down does, and sets the 5 aside.
  applyUpdateSkuQuantity(line, '红', 'M', 0)
  expect(line).toEqual(lineOf({ quantity: 5 }))
  applyUpdateSkuQuantity(line, '红', 'M', 2)
  expect(line).toMatchObject({ quantity: 2, specEditStash: { singleQuantity: 5 } })
})

it('leaves the colours of the stored product alone, and says so in the log', async () => {
  const line = multiLine()
  applyDeleteColor(line, '黑')
  applyUpdateColorName(line, '黑', '深黑')
  applyUpdateColorName(line, '白', '黑')
  applyUpdateColorName(line, '白', '  ')
  expect(line).toEqual(multiLine())
  const { text } = await LogCollector.exportAsText()
  // Four commands were refused but three are logged: the blank name ends without an entry.
  expect(text.match(/删除被拒绝|改名被拒绝/g)).toHaveLength(3)

  applyUpdateColorName(line, '白', ' 米白 ')
  expect(cellsOf(line.skuState, 'quantity')).toMatchObject({ '米白/S': 4 })
  // The renamed colour has given up the id 白, so this adds a new colour. The next call finds that
  // id and only changes its name.
  applyAddColor(line, { id: '白', name: '白' })
  applyAddColor(line, { id: '白', name: '奶白' })
  expect(cellsOf(line.skuState, 'quantity')).toMatchObject({ '米白/S': 4, '奶白/S': 0 })
  applyDeleteColor(line, '白')
  expect([line.quantity, line.pendingFocusColorId]).toEqual([5, '白'])
})

it('sells the colour that was typed in place of another, not that other one', () => {
  registerTenantAttributes(() => ({
    globalColors: [{ id: 'stored', name: '墨绿' }],
    globalSizes: [],
  }))
  // One line for each route through the commands; all three must end with the same cell.
  const lines = {
    stored: lineOf({ specMode: 'multi', skuState: matrixOf({ '白/S': 0 }) }),
    bought: lineOf({
      scene: 'purchase',
      isNewProductDraft: true,
      purchaseNewProductDraft: createEmptyPurchaseProductDraft({ productBusinessId: 'product' }),
    }),
    sold: salesDraftLine({ catalog: { spuRetailPrice: 79 } }),
  }
  for (const [kind, line] of Object.entries(lines)) {
    applySetItemSpecMode(line, 'multi')
    for (const name of ['红', '绿']) applyAddColor(line, { id: name, name })
    for (const name of ['S', 'M']) applyAddSize(line, { id: name, name })
    applyUpdateSkuQuantity(line, '绿', 'M', 3)
    applyUpdateColorName(line, '绿', '墨绿')
    applyUpdateSizeName(line, 'M', '中')
    const sold = filledCells(line.skuState).map((cell) => [
      cell.colorId,
      cell.sizeId,
      cell.quantity,
    ])
    // 墨绿 is registered and brings its stored id, while 中 is unknown and gets a temporary one. The
    // 3 pieces move along with both. `kind` is there to show which line failed.
    expect([kind, sold]).toEqual([kind, [['stored', 'temp_中', 3]]])
    expect(line.pendingFocusColorId).toBe('stored')
  }
  registerTenantAttributes(undefined)
})

// The size M outlives the last colour, so the next colour gets a cell for it straight away.
it('waits for new colours when the last one has gone', () => {
  const line = lineOf({ specMode: 'multi', skuState: matrixOf({ '黑/M': 2 }), quantity: 2 })
  applyDeleteColor(line, '黑')
  expect(line.quantity).toBe(0)
  applyAddColor(line, { id: '白', name: '白' })
  expect(cellsOf(line.skuState, 'quantity')).toEqual({ '白/M': 0 })
})

it('prices the colours that a new product gets on its sale, and takes other prices for them', () => {
  const line = salesDraftLine({ catalog: { spuRetailPrice: 79 } })
  applySetItemSpecMode(line, 'multi')
  applyAddColor(line, { id: '红', name: '红' })
  applyAddSize(line, { id: 'S', name: 'S' })
  applyAddSize(line, { id: 'M', name: 'M' })
  expect(cellsOf(line.skuState, 'catalog')).toEqual({ '红/S': 79, '红/M': 79 })
  // The price of 85 is set on 红/M and must survive both the new colour name and the loss of the
  // other size.
  applySalesDraftRetailEdits(line, { byAllocationKey: { [buildSkuAllocationKey('红', 'M')]: 85 } })
  applyUpdateColorName(line, '红', '大红')
  applyDeleteSize(line, 'S')
  expect(cellsOf(line.skuState, 'entered')).toEqual({ '大红/M': 85 })
})
