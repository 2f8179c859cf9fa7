import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, expect, it, vi } from 'vitest'
import type { CartItem } from '../../cart/line'
import {
  applyInventoryCheckSnapshotRebase,
  resolveInventoryCheckDraft,
} from '../../cart/stock/checkDraft'
import {
  type CartItemInventorySource,
  collectCartItemInventoryShortages,
  projectCartItemInventory,
} from '../../cart/stock/stockFigures'
import { cellsOf, lineOf } from '../../cart/testLines'
import type { AlertRequest } from '../../platform/alertQueue'
import {
  reconcileInventoryCheckSnapshotDrift,
  reconcileInventoryCheckZeroDiffBeforeSubmit,
} from './beforeSubmit'

/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs this object by then.
 */
const alert = vi.hoisted(() => ({ asked: [] as AlertRequest[], answer: '' }))
vi.mock('../../platform/alert', () => ({
  showAlert: async (request: AlertRequest) => {
    alert.asked.push(request)
    // Gives back the same button object it was passed, since the code under test compares by
    // identity. With no matching text it gives null, which counts as stopping.
    return request.buttons?.find(({ text }) => text === alert.answer) ?? null
  },
}))
beforeEach(() => {
  // Emptied so that asked[0] is the first question of the test at hand.
  alert.asked = []
})

/** Of colour and size 红/M: { '红/M': 5 } */
const sourceOf = (stock: Readonly<Record<string, number>>): CartItemInventorySource => ({
  skus: Object.keys(stock).map((businessId) => {
    // A key without a slash, such as belt, gives a SKU with that colorId and a null sizeId.
    const [colorId = null, sizeId = null] = businessId.split('/')
    return { businessId, colorId, sizeId }
  }),
  inventoryMap: new Map(Object.entries(stock)),
})

/**
 * In each cell, quantity is what was counted and inventory what the books said at that time. The
 * id doubles as the product's id, so sources are looked up by the same word.
 */
const counted = (id: string, cells: Parameters<typeof matrixOf>[0]): CartItem =>
  lineOf({
    id,
    scene: 'inventoryCheck',
    productBusinessId: id,
    specMode: 'multi',
    skuState: matrixOf(cells),
  })

it('corrects only what was counted when something else was sold meanwhile', async () => {
  // Red was counted one short, 4 against 5. Blue was left at its book figure of 3, of which one
  // has gone since.
  const shirt = counted('shirt', {
    '红/M': { quantity: 4, inventory: 5 },
    '蓝/M': { quantity: 3, inventory: 3 },
  })
  let cart = [shirt]
  const inventorySources = new Map([['shirt', sourceOf({ '红/M': 5, '蓝/M': 2 })]])
  // A function, so that each submission resolves the cart as it is then, and getItems sees what
  // applyRebase has put there.
  const submission = () => ({
    getItems: () => cart,
    resolution: resolveInventoryCheckDraft(cart, inventorySources),
    recountWarned: false,
    inventorySources,
    canSeeStock: true,
    applyRebase: (lines: Parameters<typeof applyInventoryCheckSnapshotRebase>[0]) => {
      const rebased = applyInventoryCheckSnapshotRebase(
        lines,
        (itemId) => cart.find(({ id }) => id === itemId),
        (productId) => inventorySources.get(productId),
      )
      // The rebased lines are keyed by line id; a line without an entry stays as it was.
      cart = cart.map((line) => rebased[line.id] ?? line)
    },
  })
  alert.answer = '重新盘点'
  const stopped = await reconcileInventoryCheckSnapshotDrift(submission())
  // Going back to count leaves the items untouched and remembers that the user was warned.
  expect(stopped).toMatchObject({ shouldContinue: false, recountWarned: true, items: [shirt] })
  expect(alert.asked[0]?.message).toContain('K1 蓝 M：3 → 2 件')

  alert.answer = '按当前库存继续'
  const { resolution } = await reconcileInventoryCheckSnapshotDrift(submission())
  // Red still differs by 4 - 5 = -1, while blue now agrees at 2 - 2 = 0.
  expect(resolution).toMatchObject({ hasSnapshotDrift: false, summary: { totalDiffQuantity: -1 } })
  // Blue follows the books down to 2 because nobody had entered a count of their own for it.
  expect(cellsOf(cart[0]?.skuState, 'quantity')).toEqual({ '红/M': 4, '蓝/M': 2 })
})

it('names goods to count again when they moved after somebody had counted them', async () => {
  // Red's 5 differs from its snapshot of 6, so it was counted. Blue's 3 equals its snapshot and
  // passes for untouched.
  const shirt = counted('shirt', {
    '红/M': { quantity: 5, inventory: 6 },
    '蓝/M': { quantity: 3, inventory: 3 },
  })
  const inventorySources = new Map([['shirt', sourceOf({ '红/M': 5, '蓝/M': 2 })]])
  const ask = (canSeeStock: boolean) =>
    reconcileInventoryCheckSnapshotDrift({
      getItems: () => [shirt],
      resolution: resolveInventoryCheckDraft([shirt], inventorySources),
      recountWarned: false,
      // Nothing is rebased here: the test reads just the messages.
      applyRebase: () => {},
      inventorySources,
      canSeeStock,
    })
  await ask(true)
  await ask(false)
  const [all, masked] = alert.asked.map(({ message = '' }) => message.split('\n'))
  // The first line of the message is the warning, so the drifts start at index 1.
  expect(all?.slice(1, 3)).toEqual(['K1 红 M：6 → 5 件，已点 5 件', 'K1 蓝 M：3 → 2 件'])
  expect(all?.[3]).toContain('请重新清点')
  // Without sight of the stock the book figures are gone, but the user's own count stays.
  expect(masked?.slice(1, 3)).toEqual(['K1 红 M：已点 5 件', 'K1 蓝 M'])
})

it('knows what was counted by who may not see the books, also where it agreed with them', async () => {
  const cells = { '红/M': { quantity: 6, inventory: 6 }, '蓝/M': { quantity: 0, inventory: 3 } }
  // Counting from zero turns the rule round: the 6 that equals its snapshot is a count, and the 0
  // means not yet counted.
  const shirt = { ...counted('shirt', cells), countsFromZero: true }
  const source = sourceOf({ '红/M': 5, '蓝/M': 2 })
  const { lines } = resolveInventoryCheckDraft([shirt], new Map([['shirt', source]]))
  const found = lines[0]?.skuSnapshotDrifts.map(({ countedQuantity }) => countedQuantity)
  expect(found).toEqual([6, undefined])
  const rebased = applyInventoryCheckSnapshotRebase(
    lines,
    () => shirt,
    () => source,
  )
  // The count of 6 outlives the rebase even though the books now say 5.
  expect(cellsOf(rebased.shirt?.skuState, 'quantity')).toEqual({ '红/M': 6, '蓝/M': 0 })
})

it('leaves out lines that agree with the books, unless all of them do or they were corrected before', async () => {
  const agreeing = counted('a', { '红/M': { quantity: 2, inventory: 2 } })
  // Its sum agrees, its colours don't.
  const swapped = counted('b', {
    '红/M': { quantity: 3, inventory: 2 },
    '蓝/M': { quantity: 1, inventory: 2 },
  })
  // Only the first product has a source, so only its line can be recognised as corrected before.
  const inventorySources = new Map([['a', sourceOf({ '红/M': 2 })]])
  const check = (items: readonly CartItem[], correctedSkus?: ReadonlySet<string>) => {
    const resolution = resolveInventoryCheckDraft(items)
    const draft = { items, resolution, inventorySources, correctedSkus }
    return reconcileInventoryCheckZeroDiffBeforeSubmit(draft)
  }
  const corrected = new Set(['红/M'])
  expect((await check([agreeing, swapped], corrected)).items).toEqual([agreeing, swapped])
  // One line still differs, so the agreeing one is dropped without a question.
  expect(await check([agreeing, swapped])).toMatchObject({ shouldContinue: true, items: [swapped] })
  expect(alert.asked).toEqual([])
  // Alone, the agreeing line stops the submission even though its SKU was corrected before.
  expect(await check([agreeing], corrected)).toMatchObject({
    shouldContinue: false,
    items: [agreeing],
  })
  expect(alert.asked[0]?.message).toContain('全部 1 项')
})

it('says which colours and sizes are short', () => {
  // Red has 2 for 2 and is left out; blue wants 1 of -2 and is named.
  const line = counted('a', {
    '红/M': { quantity: 2, inventory: 2 },
    '蓝/M': { quantity: 1, inventory: -2 },
  })
  expect(collectCartItemInventoryShortages(line)).toEqual(['K1 [蓝 M] 库存-2'])
  // A belt in its single colour and size is named by its code alone.
  const belt = counted('b', { '均色/均码': { quantity: 1, inventory: 0 } })
  expect(collectCartItemInventoryShortages(belt)).toEqual(['K1 库存0'])
  const options = { includeInventoryQuantity: false }
  expect(collectCartItemInventoryShortages(lineOf(), options)).toEqual(['K1 库存不足'])
})

it('takes goods without colours out of their one SKU, whatever older colours of them hold', () => {
  // Adding up both SKUs would give 8 and a false drift from the snapshot of 3.
  const source = sourceOf({ belt: 3, '红/M': 5 })
  const belt = { productBusinessId: 'belt', skuBusinessId: 'belt' }
  const stocktake = lineOf({
    ...belt,
    scene: 'inventoryCheck',
    quantity: 3,
    bookQuantitySnapshot: 3,
  })
  const { lines } = resolveInventoryCheckDraft([stocktake], new Map([['belt', source]]))
  expect(lines).toMatchObject([{ currentBookQuantity: 3, hasSnapshotDrift: false }])

  const shortagesOf = (quantity: number) => {
    // The line carries a green cell that the source doesn't know, yet it must be measured against
    // the belt's 3: three fit, four are short.
    const skuState = matrixOf({ '绿/M': quantity })
    const sold = projectCartItemInventory(lineOf({ ...belt, quantity, skuState }), source)
    return collectCartItemInventoryShortages(sold)
  }
  expect([shortagesOf(3), shortagesOf(4)]).toEqual([[], ['K1 库存3']])
})
