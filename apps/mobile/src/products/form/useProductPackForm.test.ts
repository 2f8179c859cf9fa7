import { expect, it, vi } from 'vitest'
import { openTestScreen } from '../../platform/testScreen'
import { type ProductPackFormOptions, useProductPackForm } from './useProductPackForm'

type StoredPack = Parameters<typeof useProductPackForm>[0]

async function openPackForm(product?: StoredPack, options: ProductPackFormOptions = {}) {
  const screen = openTestScreen(() => useProductPackForm(product, options))
  const form = await screen.until(() => true)
  const type = (text: string) => {
    for (const end of Array.from(text, (_, index) => index + 1)) {
      form.setPackRatioText(text.slice(0, end))
    }
  }
  return { form, type }
}

it('an empty form counts in packs as soon as it has one, of all digits that were typed', async () => {
  const { form, type } = await openPackForm(undefined, { isPriceQtyEmpty: () => true })
  type('24')
  expect(form.readPackInForce()).toMatchObject({ displayRatio: 24, viewUnitLabel: '盒' })
  const { toDisplayPrice, fromDisplayPrice, toDisplayQty, fromDisplayQty } = form.readPackInForce()
  const shown = [toDisplayPrice(1.5), fromDisplayPrice(10), toDisplayQty(60), fromDisplayQty(2)]
  expect(shown).toEqual([36, 0.41666667, 2.5, 48])
})

it('figures that stand there already keep their meaning until the user switches', async () => {
  const onViewUnitChange = vi.fn()
  const { form, type } = await openPackForm(undefined, {
    isPriceQtyEmpty: () => false,
    onViewUnitChange,
  })
  form.setViewIsPackUnit(true)
  type('6')
  expect(form.readPackInForce().hasConversion).toBe(false)
  form.commitPackRatio()
  expect(form.readPackInForce()).toMatchObject({ effectiveRatio: 6, isPackPrice: false })
  form.toggleViewUnit()
  expect(form.readPackInForce().isPackPrice).toBe(true)
  expect(onViewUnitChange.mock.calls).toEqual([[true]])
})

it.each<[string, StoredPack, string, unknown]>([
  ['emptied', { packRatio: 12, isPackPrice: true }, '', null],
  ['no pack', undefined, '1', undefined],
  [
    'another ratio',
    { packRatio: 12, packUnitName: '包' },
    '6',
    { packUnitName: '包', packRatio: 6 },
  ],
])('submits the pack: %s', async (_case, product, text, submitted) => {
  const onConversionInvalidated = vi.fn()
  const { form } = await openPackForm(product, { onConversionInvalidated })
  form.commitPackRatio(text)
  expect(form.buildPackConversionSubmit()).toEqual(submitted)
  expect(form.readPackInForce().isPackPrice).toBe(false)
  expect(onConversionInvalidated).toHaveBeenCalledTimes(product?.isPackPrice ? 1 : 0)
})

it('does what is said about the pack', async () => {
  const { form } = await openPackForm({ packRatio: 10 })
  form.applyAgentPackPlan({ viewUnit: 'pack', unitName: '打包袋' })
  expect(form.readPackInForce()).toMatchObject({ isPackPrice: true, packUnitName: '打包' })
  form.applyAgentPackPlan({ ratio: null })
  expect(form.readPackInForce()).toMatchObject({ isPackPrice: false, packRatioText: '' })
})
