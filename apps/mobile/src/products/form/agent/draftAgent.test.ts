import { allCells } from '@corvane/shared/catalog'
import { quantitiesOf } from '@corvane/shared/catalog/testMatrix'
import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import { beforeEach, expect, it, vi } from 'vitest'
import { openTestAgent } from '../../../agent/testAgent'
import { prepareAttributes } from '../../../cart/ui/attributes/creation'
import { useAttributeStore } from '../../../cart/ui/stores/attributeStore'
import { openTestScreen } from '../../../platform/testScreen'
import { packUnit } from '../../../services/settings/switches'
import { startOfNewProduct } from '../formStart'
import { useProductForm } from '../useProductForm'
import { buildProductDraftSnapshot, type ProductDraftAgentPorts } from './draftSnapshot'

const OWNER = { permissions: ['*'], labels: DEFAULT_SPEC_AXIS_LABELS }
const CATEGORIES = [
  { id: 'tops', name: '上衣' },
  { id: 'skirts', name: '裙子' },
]

beforeEach(() => {
  packUnit.enter('shop')
  packUnit.keep('shop', { value: { enabled: true }, isPending: false })
  useAttributeStore.setState({ globalColors: [{ id: 'red', name: '红' }], globalSizes: [] })
})

async function openForm(screenId: ProductDraftAgentPorts['screenId'], { canSeeCost = true } = {}) {
  const mode = screenId === 'salesDraft' ? 'sales-draft' : 'purchase-draft'
  const start = startOfNewProduct({ mode, initialProductCode: 'K777' })
  const screen = openTestScreen(() => useProductForm(start, 'catalog-create'))
  const form = await screen.until(() => true)
  const save = vi.fn(async () => true)
  const getSnapshot = () =>
    buildProductDraftSnapshot({
      screenId,
      form: { ...form, canSeeCost },
      categories: CATEGORIES,
      setCode: (code) => form.change({ code }),
      scanBarcode: async () => '6901234567892',
      captureCode: undefined,
      saveLabel: '保存并返回',
      save,
      onCreateAttributes: (requests) => prepareAttributes(OWNER, requests),
    })
  const typed = () => form.readForSaving()
  const agent = openTestAgent({ screenId, getSnapshot })
  /** What the user reads in the end. */
  const say = async (text: string) => {
    await agent.say(text)
    const { notice, flash } = agent.view()
    return (notice ?? flash)?.message
  }
  return { say, save, typed }
}

it('fills in a new product from what is said, and saves it when told to', async () => {
  const { say, typed, save } = await openForm('salesDraft')
  expect(await say('成本六十，售价按加价')).toContain('售价按系统默认加价 50%')
  expect(typed().values).toMatchObject({ costPrice: 60, retailPrice: 90 })
  await say('红色黑色SM，每个规格库存五件，分类上衣，货号K888')
  expect(typed().values).toMatchObject({ specMode: 'multi', categoryId: 'tops', code: 'K888' })
  expect(quantitiesOf(typed().pricing.matrix)).toEqual({
    '红/S': 5,
    '红/M': 5,
    '黑色/S': 5,
    '黑色/M': 5,
  })
  expect(save).not.toHaveBeenCalled()
  await say('保存')
  expect(save).toHaveBeenCalledOnce()
})

it('keeps the stock of goods without colours while colours are shown', async () => {
  const { say, typed } = await openForm('salesDraft')
  await say('库存五件')
  await say('多规格')
  await say('单规格')
  expect(typed().values).toMatchObject({ specMode: 'single', singleQuantity: 5 })
})

it('changes what is there, in packs as the form shows them', async () => {
  const { say, typed } = await openForm('purchaseDraft')
  await say('一盒十二件，按盒填，进价二百四')
  expect(typed()).toMatchObject({
    values: { costPrice: 20, retailPrice: 30 },
    pack: { draftPackFields: { packRatio: 12, isPackPrice: true } },
  })
  await say('红色黑色，红色售价四百八，去掉黑色')
  const [cell, ...others] = allCells(typed().pricing.matrix)
  expect([cell?.colorName, cell?.archiveRetailPrice, others]).toEqual(['红', 40, []])
  await say('扫条码')
  await vi.waitFor(() => expect(typed().values.barcode).toBe('6901234567892'))
  expect(await say('分类帽子')).toBe('没有这个分类')
})

it('prices nothing by a cost that the user may not know', async () => {
  const { say, typed } = await openForm('purchaseDraft', { canSeeCost: false })
  expect(await say('售价按加价')).toBe('这里不能修改这种价格')
  expect(await say('售价八十')).toBe('已更新商品信息')
  expect(typed().values).toMatchObject({ costPrice: null, retailPrice: 80 })
})
