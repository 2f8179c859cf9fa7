/*
 * Runs whole sentences through configureProductLine against the real cart and attribute stores,
 * and checks both the answer and what the stores hold afterwards. The helper say puts the lines
 * into the sales cart, builds the ports and sends the wish; cells and names read the outcome back.
 * The first group covers what a sentence achieves, including questions that are answered by a
 * second call with a continuation. The second group checks that a refused sentence leaves neither
 * a changed line nor a new colour. The stores outlive a single case, so they are set up again
 * before each one.
 */
import type { ConfigureProductLineParams } from '@corvane/shared/ai'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { CartItem } from '../../cart/line'
import { salesDraftLine } from '../../cart/salesDraft/testDrafts'
import { cellsOf, lineOf } from '../../cart/testLines'
import { type AttributeCreator, prepareAttributes } from '../../cart/ui/attributes/creation'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { packUnit } from '../../services/settings/switches'
import { type ConfigureLinePorts, configureProductLine } from './configureLine'
import type { ToolExecution } from './results'

/**
 * May create any attribute. The clerk further down is the same creator with an empty permission
 * list.
 */
const owner = { permissions: ['*'], labels: DEFAULT_SPEC_AXIS_LABELS }
const names = (type: 'globalColors' | 'globalSizes') =>
  useAttributeStore.getState()[type].map(({ name }) => name)

// The shop starts with one colour and one size, so an attribute that a case creates stands out in
// the list of names.
beforeEach(() => {
  packUnit.enter('shop')
  packUnit.keep('shop', { value: { enabled: true }, isPending: false })
  useAttributeStore.setState({
    globalColors: [{ id: 'none', name: '均色' }],
    globalSizes: [{ id: 'one', name: '均码', sortOrder: 0 }],
  })
})

/**
 * The quantity of 10 is the sum of the four cells, 1 + 2 + 3 + 4. Fields are spread last, so a
 * case can override any of it, the id included.
 */
const shirt = (fields: Partial<CartItem> = {}) =>
  lineOf({
    id: 'shirt',
    productCode: '2001',
    specMode: 'multi',
    skuState: matrixOf({ '红/M': 1, '红/L': 2, '黑/M': 3, '黑/L': 4 }),
    quantity: 10,
    linePricing: { catalog: 50 },
    ...fields,
  })
const sock = (fields: Partial<CartItem> = {}) =>
  lineOf({ id: 'sock', productCode: '3001', quantity: 1, ...fields })

type Wish = Omit<ConfigureProductLineParams, 'lineRef' | 'targetIdentity'> & {
  readonly lineRef?: string
  readonly targetIdentity?: string
}

/**
 * Each call puts the given lines back into the cart first, so two calls in a row don't build on
 * each other. Without a targetIdentity the first line is meant, unless the wish brings its own
 * lineRef; ports that are passed replace the defaults.
 */
function say(
  lines: readonly CartItem[],
  wish: Wish,
  {
    creator = owner,
    ...ports
  }: Partial<ConfigureLinePorts> & { readonly creator?: AttributeCreator } = {},
  execution?: ToolExecution,
) {
  useCartStore.getState().replaceSceneItems('sales', lines)
  const [first] = lines
  const named = wish.targetIdentity ? wish : { lineRef: first?.id, ...wish }
  const onCreateAttributes: ConfigureLinePorts['onCreateAttributes'] = (requests) =>
    prepareAttributes(creator, requests)
  return configureProductLine({ scene: 'sales', onCreateAttributes, ...ports }, named, execution)
}

function cells(index = 0) {
  return cellsOf(getCartSceneItems('sales')[index]?.skuState, 'quantity')
}

/**
 * An axis that is undefined is left out of the cell altogether, as in a sentence that does not
 * mention it.
 */
const patch = (...named: [string | undefined, string | undefined, number][]): Wish => ({
  quantityPlan: {
    kind: 'patch_cells',
    cells: named.map(([axis1Value, axis2Value, quantity]) => ({
      ...(axis1Value && { axis1Value }),
      ...(axis2Value && { axis2Value }),
      quantity,
    })),
  },
})

describe('one sentence about a line', () => {
  it('counts the colours and sizes that it names, and leaves the others', async () => {
    // Only 红/M moves, from 1 to 10, so the total becomes 10 + 2 + 3 + 4 = 19.
    const flashLabel = '已更新 2001 数量：红/M 10 件、红/L 2 件、黑/M 3 件、黑/L 4 件，共 19 件'
    expect(await say([shirt()], patch(['红色', 'M', 10]))).toEqual({ ok: true, flashLabel })
    expect(cells()).toEqual({ '红/M': 10, '红/L': 2, '黑/M': 3, '黑/L': 4 })
    // The cart was filled anew and 红/M is 1 again, so asking for 1 changes nothing, and the answer
    // says so.
    expect(await say([shirt()], patch(['红色', 'M', 1]))).toEqual({
      ok: true,
      flashLabel: '2001 规格和数量已是指定值',
    })
  })

  it('adds a colour that the shop has never had, once the line has taken it', async () => {
    expect(await say([shirt()], patch(['酒红', 'M', 5]))).toMatchObject({ ok: true })
    // The new colour gets a cell for each size of the goods. Only M was counted, so L stands at 0.
    expect(cells()).toMatchObject({ '酒红/M': 5, '酒红/L': 0, '红/M': 1 })
    expect(names('globalColors')).toEqual(['均色', '酒红'])
  })

  it('registers the colours of goods that the catalogue does not split', async () => {
    const result = await say([sock()], patch(['红色', undefined, 4]))
    expect(result).toEqual({
      ok: true,
      flashLabel: '已为 3001 登记规格：红色，每格 4 件，共 4 件',
    })
    // The size named here is the shop's one-size entry, so the line stays single and simply counts
    // 5.
    await say([sock()], patch([undefined, '均码', 5]))
    expect(getCartSceneItems('sales')).toMatchObject([{ quantity: 5, specMode: 'single' }])
  })

  it('asks for the size when the goods have several and none was named', async () => {
    const result = await say([shirt()], patch(['红色', undefined, 10]))
    if (result.ok || !('needsLocalDecision' in result)) throw new Error('nothing was asked')
    const { title, options } = result.needsLocalDecision
    expect([title, options.map(({ label }) => label)]).toEqual(['请选择规格', ['M', 'L']])
    // The answer is given by saying the same sentence again with the continuation of the chosen
    // option. The second option is L, so 红/L goes from 2 to 10 and M keeps its 1.
    const execution = { canCommit: () => true, continuation: options[1]?.continuation }
    await say([shirt()], patch(['红色', undefined, 10]), {}, execution)
    expect(cells()).toEqual({ '红/M': 1, '红/L': 10, '黑/M': 3, '黑/L': 4 })
  })

  it('takes a colour away in every size', async () => {
    // A zero without a size empties the colour in all its sizes, where a count of 10 would have
    // led to a question. A colour that the goods don't have can't be emptied and is refused.
    await say([shirt()], patch(['黑色', undefined, 0]))
    expect(cells()).toEqual({ '红/M': 1, '红/L': 2, '黑/M': 0, '黑/L': 0 })
    expect(await say([shirt()], patch(['白色', undefined, 0]))).toMatchObject({ ok: false })
  })

  it('asks which of two lines of one product is meant', async () => {
    // The sock lies between the two shirts, so the options are called rows 1 and 3. Choosing the
    // second clears 黑/L on the third line, and the first keeps its 4.
    const lines = [shirt(), sock(), shirt({ id: 'second' })]
    const wish = { targetIdentity: '2001', ...patch(['黑', 'L', 0]) }
    const result = await say(lines, wish)
    if (result.ok || !('needsLocalDecision' in result)) throw new Error('nothing was asked')
    const { options } = result.needsLocalDecision
    expect(options.map(({ subtitle }) => subtitle)).toEqual(['第 1 行', '第 3 行'])
    const execution = { canCommit: () => true, continuation: options[1]?.continuation }
    await say(lines, wish, {}, execution)
    expect([cells(0)['黑/L'], cells(2)['黑/L']]).toEqual([4, 0])
  })

  it('prices a colour in every size', async () => {
    const price = { kind: 'set', value: 80 } as const
    // The price names a colour and no size, so both red cells get 80 and no black cell gets an
    // entered price.
    await say([shirt()], {
      pricingPlan: [{ scope: 'cells', role: 'saleDeal', cells: [{ axis1Value: '红', price }] }],
    })
    const { skuState } = getCartSceneItems('sales')[0] ?? {}
    expect(cellsOf(skuState, 'entered')).toEqual({ '红/M': 80, '红/L': 80 })
  })

  it('takes a discount off the earlier prices of a customer that arrive meanwhile', async () => {
    const history = { bySku: new Map(), byProduct: new Map([['p1', 40]]) }
    // Changes the stored line while the command waits for the quotes. The command must then work
    // from the line as it is now, or its commit would rest on an outdated copy.
    const loadLinePartnerQuotes: ConfigureLinePorts['loadLinePartnerQuotes'] = async (line) => {
      const shown = { ...line, linePricing: { ...line.linePricing, history: 40 } }
      useCartStore.getState().replaceSceneItems('sales', [shown])
      return { status: 'ready', lookup: history }
    }
    const price = { kind: 'percent', value: -10 } as const
    const wish: Wish = { pricingPlan: [{ scope: 'all', role: 'saleDeal', price }] }
    const line = sock({ productBusinessId: 'p1', linePricing: { catalog: 50 } })
    expect(await say([line], wish, { loadLinePartnerQuotes })).toMatchObject({ ok: true })
    // Ten per cent off the partner's 40 is 36. Reckoned from the catalogue price of 50 it would
    // have been 45.
    expect(getCartSceneItems('sales')).toMatchObject([
      { linePricing: { entered: 36, history: 40 } },
    ])
  })

  // The ratio of 6 comes in the same sentence as the quantities, and still applies to them: 2
  // packs become 12 pieces, and an opening stock of 5 packs becomes 30.
  it('makes a new product one with colours, packs, prices and stock, all at once', async () => {
    const line = salesDraftLine({ catalog: { spuCostPrice: 30, spuRetailPrice: null } })
    const result = await say([line], {
      targetMode: 'multi',
      axisChanges: [
        { op: 'add', axis: 'axis1', valueName: '红' },
        { op: 'add', axis: 'axis2', valueName: 'M' },
      ],
      packPlan: { unitName: '包', ratio: 6, viewUnit: 'pack' },
      quantityPlan: { kind: 'set_all', quantity: 2 },
      openingStockPlan: { kind: 'set_all', quantity: 5 },
      pricingPlan: [{ scope: 'all', role: 'archiveRetail', price: { kind: 'markup' } }],
    })
    expect(result).toEqual({
      ok: true,
      flashLabel:
        '已将 K1 配置为多规格：红 × M，每格 12 件，共 12 件；售价按系统默认加价 50%、不指定尾数计算',
    })
    expect(getCartSceneItems('sales')[0]).toMatchObject({
      quantity: 12,
      inventory: 30,
      packRatio: 6,
      isPackPrice: true,
      salesNewProductDraft: { packUnitName: '包' },
    })
  })
})

describe('nothing of a sentence is done when a part of it can not be', () => {
  const price = (kind: 'delta' | 'set', value: number): Wish => ({
    pricingPlan: [{ scope: 'all', role: 'saleDeal', price: { kind, value } }],
  })
  const clerk = { creator: { ...owner, permissions: [] } }

  // Several wishes join a part that would work with one that can't, such as a count for 红/M with
  // packs for stored goods. The cart must still equal the given line afterwards. No quote loader
  // is passed, which is why taking 5 off the price ends in price_base_pending.
  it.each<[string, CartItem, Wish, Parameters<typeof say>[2], string]>([
    ['a line that has gone', shirt(), { lineRef: 'x', ...price('set', 1) }, {}, 'stale_lineRef:x'],
    [
      'goods that are not on the list',
      shirt(),
      { targetIdentity: '9999', ...price('set', 1) },
      {},
      'line_not_found',
    ],
    [
      'packs of stored goods',
      shirt(),
      { packPlan: { ratio: 12 }, ...patch(['红', 'M', 9]) },
      {},
      'pack_configuration_requires_new_product',
    ],
    [
      'packs where there are none',
      shirt(),
      { packPlan: { viewUnit: 'pack' } },
      {},
      'pack_ratio_missing',
    ],
    [
      'a price that the customer may have had lower',
      shirt(),
      { ...patch(['红', 'M', 9]), ...price('delta', -5) },
      {},
      'price_base_pending',
    ],
    [
      'a colour that the clerk may not make up',
      shirt(),
      patch(['酒红', 'M', 5]),
      clerk,
      'attribute_prepare_failed:您没有「商品 / 颜色尺码 / 新增」',
    ],
    [
      'a stock without its goods',
      shirt(),
      { openingStockPlan: { kind: 'set_all', quantity: 1 } },
      {},
      'opening_stock_unavailable',
    ],
  ])('%s', async (_case, line, wish, ports, error) => {
    const result = await say([line], wish, ports)
    expect(result).toEqual({ ok: false, error: expect.stringContaining(error) })
    expect(getCartSceneItems('sales')).toEqual([line])
    expect(names('globalColors')).toEqual(['均色'])
  })

  it('a run that was stopped, or a line that the user removed meanwhile', async () => {
    // The colour has been prepared by the time canCommit is asked, but it is registered only after
    // the line is committed, so the shop's list stays as it was.
    const canCommit = vi.fn(() => false)
    expect(await say([shirt()], patch(['酒红', 'M', 5]), {}, { canCommit })).toEqual({
      ok: false,
      error: 'stale_snapshot',
    })
    const loadLinePartnerQuotes = async () => {
      useCartStore.getState().removeItem('sales', 'shirt')
      return { status: 'none' } as const
    }
    // The price is there to make the command load quotes, for a sentence without prices would
    // never call the loader that removes the line. The second reading then finds no line under its
    // id.
    const wish = { ...patch(['酒红', 'M', 5]), ...price('set', 45) }
    expect(await say([shirt()], wish, { loadLinePartnerQuotes })).toEqual({
      ok: false,
      error: 'stale_lineRef:shirt',
    })
    expect(names('globalColors')).toEqual(['均色'])
  })
})
