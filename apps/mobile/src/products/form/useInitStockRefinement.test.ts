import { mapCells } from '@corvane/shared/catalog'
import { beforeEach, expect, it } from 'vitest'
import { openTestScreen } from '../../platform/testScreen'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import { type InitStockOptions, useInitStockRefinement } from './useInitStockRefinement'

const RED = { id: 'red', name: '红' }
const BLUE = { id: 'blue', name: '蓝' }
const size = (name: string) => ({ id: name, name, sortOrder: 0 })

beforeEach(() => {
  usePurchasePricingConfigStore.setState({ markupRatePercent: 50, tailDigit: 9, configured: true })
})

/** Two colours in S and M, bought at 20 and sold at 29. */
async function openShirts(options: InitStockOptions = {}) {
  const prices = { costPrice: 20, retailPrice: 29 }
  const screen = openTestScreen(() => useInitStockRefinement(prices, options))
  const specs = await screen.until(() => true)
  specs.onAddColor(RED)
  specs.onAddColor(BLUE)
  specs.onAddSize('red', size('S'))
  specs.onAddSize('red', size('M'))
  const now = async () => {
    const count = screen.drawn.length
    screen.redraw()
    return screen.until(() => screen.drawn.length > count)
  }
  return { specs, now }
}

it('a cell with a cost of its own never sells below it, whatever is typed next', async () => {
  const { specs, now } = await openShirts()
  specs.onSkuPriceChange('red', 'S', 'costPrice', 30)
  const steps = [
    () => specs.onSizeQuantityChange('red', 'S', 5),
    () => specs.onAddSize('red', size('L')),
    () => specs.onAddColor({ id: 'green', name: '绿' }),
    () => specs.syncUniformDefaults({ costPrice: 10, retailPrice: 19 }),
  ]
  for (const step of steps) {
    step()
    expect((await now()).rowPrices('red', 'S')).toEqual({ costPrice: 30, retailPrice: 49 })
  }
  expect((await now()).rowPrices('green', 'L')).toEqual({ costPrice: 10, retailPrice: 19 })
  expect((await now()).totalQuantity).toBe(5)
})

it('suggests no price once the user has typed one, but where it was emptied', async () => {
  const { specs, now } = await openShirts({ canSuggestRetail: () => false })
  const redS = async (cost: number) => {
    specs.onSkuPriceChange('red', 'S', 'costPrice', cost)
    return (await now()).rowPrices('red', 'S').retailPrice
  }
  expect(await redS(30)).toBe(29)
  const { matrix, ...pricing } = specs.getPricingState()
  const emptied = mapCells(matrix, (cell) => ({ ...cell, archiveRetailPrice: null }))
  specs.replacePricingState({ ...pricing, matrix: emptied })
  expect(await redS(31)).toBe(49)
})

it('counts whole pieces, and a colour as a whole', async () => {
  const { specs, now } = await openShirts()
  const redStock = async () => (await now()).skuBreakdown[0]?.sizes.map((cell) => cell.quantity)
  specs.fillQtyForColor('red', 2.7)
  specs.onSizeQuantityChange('red', 'M', 2.5)
  specs.onSizeQuantityChange('red', 'M', -1)
  expect(await redStock()).toEqual([2, 2])
  specs.onSizeQuantityChange('red', 'M', 5)
  specs.onColorTotalChange('red', -3)
  expect(await redStock()).toEqual([0, 2])
  expect((await now()).totalQuantity).toBe(2)
})

it('a price for all cells replaces those set by hand, a new price of the product does not', async () => {
  const { specs, now } = await openShirts()
  const costs = async () => {
    const { rowPrices } = await now()
    return [rowPrices('red', 'S').costPrice, rowPrices('blue', 'M').costPrice]
  }
  specs.fillCostForColor('red', 40)
  specs.cascadeSpuPrice('costPrice', 25)
  expect(await costs()).toEqual([40, 25])
  specs.onQuickPriceApply({ applyCost: true, costPrice: 30, applyArchiveRetail: false })
  expect(await costs()).toEqual([30, 30])
})

it('always shows a colour that is still there', async () => {
  const { specs, now } = await openShirts()
  const selected = async () => (await now()).selectedColorId
  expect(await selected()).toBe('blue')
  specs.onDeleteColor('blue')
  expect(await selected()).toBe('red')
  specs.reset()
  expect(await selected()).toBeNull()
})
