import { quantitiesOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, expect, it, vi } from 'vitest'
import { openTestAgent } from '../../../agent/testAgent'
import { useAttributeStore } from '../../../cart/ui/stores/attributeStore'
import { packUnit } from '../../../services/settings/switches'
import type { ProductDraftAgentPorts } from './draftSnapshot'
import { openTestForm } from './testForm'

beforeEach(() => {
  packUnit.enter('shop')
  packUnit.keep('shop', { value: { enabled: true }, isPending: false })
  useAttributeStore.setState({ globalColors: [{ id: 'red', name: '红' }], globalSizes: [] })
})

async function openForm(screenId: ProductDraftAgentPorts['screenId'], { canSeeCost = true } = {}) {
  const { getSnapshot, typed, save } = await openTestForm({
    screenId,
    canSeeCost,
    code: 'K777',
    categories: [
      { id: 'tops', name: '上衣' },
      { id: 'skirts', name: '裙子' },
    ],
  })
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
  await say('成本六十，售价九十')
  expect(typed().values).toMatchObject({ costPrice: 60, retailPrice: 90 })
  await say('红色黑色SM，分类上衣，货号K888')
  expect(typed().values).toMatchObject({ specMode: 'multi', categoryId: 'tops', code: 'K888' })
  expect(Object.keys(quantitiesOf(typed().pricing.matrix))).toEqual([
    '红/S',
    '红/M',
    '黑/S',
    '黑/M',
  ])
  expect(save).not.toHaveBeenCalled()
  await say('保存')
  expect(save).toHaveBeenCalledOnce()
})

it('counts goods without colours', async () => {
  const { say, typed } = await openForm('salesDraft')
  await say('库存五件')
  expect(typed().values).toMatchObject({ specMode: 'single', singleQuantity: 5 })
})

it('changes what is there, in packs as the form shows them', async () => {
  const { say, typed } = await openForm('purchaseDraft')
  await say('换算比12')
  await say('按盒，进价二百四')
  expect(typed()).toMatchObject({
    values: { costPrice: 20, retailPrice: 30 },
    pack: { draftPackFields: { packRatio: 12, isPackPrice: true } },
  })
  await say('扫条码')
  await vi.waitFor(() => expect(typed().values.barcode).toBe('6901234567892'))
  expect(await say('分类帽子')).toBe('没有这个分类')
})

it('takes no cost from a user who may not know it', async () => {
  const { say, typed } = await openForm('purchaseDraft', { canSeeCost: false })
  await say('成本六十')
  await say('售价八十')
  expect(typed().values).toMatchObject({ costPrice: null, retailPrice: 80 })
})
