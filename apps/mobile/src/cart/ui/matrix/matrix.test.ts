/*
 * Checks how the matrix turns scenes, rights and typed text into columns, prices and labels. Cart
 * scenes first pass through the policy resolver, whose result feeds the functions for columns and
 * prices, so those tables test both steps together. The parsers, stock hints, panel measures, tips
 * and spoken names are called directly. No case changes shared data, so they can run in any order.
 */
import { describe, expect, it, test } from 'vitest'
import { ALL_CART_SCENES } from '../../scenes'
import { matrixColumnsForContext } from './columns'
import {
  parseMatrixMoneyInput,
  parseMatrixQuantityInput,
  resolveMatrixSizeInventoryHint,
} from './inputs'
import { resolveCartMatrixRowPrices, resolveCartMatrixScenePolicy } from './policy'
import {
  buildSizePanelHeaderModel,
  buildSizeRowQuantityModel,
  resolveMatrixColumnFlexGrow,
} from './sizePanelModel'
import {
  resolveColumnHeaderBatchFillTipSceneFromCart,
  resolveColumnHeaderBatchFillTipSceneFromFormHost,
} from './tipScenes'
import { attributePickerNewName, refinementSizeQuantityWithColor } from './voiceLabels'

type PolicyRequest = Parameters<typeof resolveCartMatrixScenePolicy>[0]

/**
 * Starts from a sale with every right granted, so a case names just the fields that matter to it.
 */
const policyOf = (fields: Partial<PolicyRequest>) =>
  resolveCartMatrixScenePolicy({
    scene: 'sales',
    isNewProductDraft: false,
    enablePriceEdit: true,
    canViewPurchasePrice: true,
    ...fields,
  })

/** A "!" marks a column that takes no input. */
const columnsOf = (fields: Partial<PolicyRequest>, viewUnitSuffix?: string) =>
  matrixColumnsForContext({ ...policyOf(fields), specMode: 'multi', viewUnitSuffix })
    .map(({ label, editable }) => (editable ? label : `${label}!`))
    .join(' ')

describe('the columns of a cart line', () => {
  const draft = { scene: 'purchase', isNewProductDraft: true } as const
  // A transfer shows its retail price locked although price editing is on by default here. A
  // purchase return without the right to see costs keeps its quantity alone, while a new product
  // still has its retail column.
  test.each<[Partial<PolicyRequest>, string]>([
    [{ scene: 'sales' }, '售价 数量'],
    [{ scene: 'salesExchangeOut', enablePriceEdit: false }, '售价! 数量'],
    [{ scene: 'inventoryTransfer' }, '售价! 数量'],
    [{ scene: 'purchase' }, '进价 数量'],
    [{ scene: 'purchase', enablePriceEdit: false }, '进价! 数量'],
    [{ scene: 'purchaseReturn', canViewPurchasePrice: false }, '数量'],
    [draft, '进价 售价 数量'],
    [{ ...draft, canViewPurchasePrice: false }, '售价 数量'],
    [{ scene: 'inventoryCheck', canViewPurchasePrice: false }, '账面! 实际数量 差异!'],
  ])('%o', (fields, labels) => {
    // Comparing one joined string checks headings, order and editability at once.
    expect(columnsOf(fields)).toBe(labels)
  })

  it('name the pack in which the line is shown', () => {
    // Prices take a slash before the unit and quantities don't. A blank unit counts as none.
    expect(columnsOf(draft, '盒')).toBe('进价（/盒） 售价（/盒） 数量（盒）')
    expect(columnsOf(draft, ' ')).toBe('进价 售价 数量')
    expect(columnsOf({ scene: 'inventoryCheck' }, '盒')).toBe('账面! 实际数量 差异!')
  })

  it('are none for goods without colours and sizes', () => {
    // Runs through the full list of scenes, so a scene added there is covered without a new case.
    const hosts = ALL_CART_SCENES.map((scene) => policyOf({ scene }))
    expect(
      hosts.flatMap((policy) => matrixColumnsForContext({ ...policy, specMode: 'single' })),
    ).toEqual([])
  })
})

describe('the prices of a size', () => {
  // Has no price of its own; each row adds the prices it needs, so a fallback shows up clearly.
  const cell = {
    key: '红__S',
    colorId: '红',
    colorName: '红',
    sizeId: 'S',
    sizeName: 'S',
    quantity: 0,
    inventory: 0,
  }
  const catalogSku = { retailPrice: 59, costPrice: 20 }
  // Each row gives the scene, the cell's prices, the pack ratio, then the expected cost and
  // retail. The first has no cell, so the catalogue's 59 is taken and shown per pack of 3 as 177.
  // An entered 50 wins over that 59. In a purchase a missing cost falls back to 20, but a missing
  // archive price stays null, and a count shows neither.
  test.each([
    ['sales', undefined, 3, null, 177],
    ['sales', undefined, 1, null, 59],
    ['sales', { entered: 50 }, null, null, 50],
    ['purchase', { entered: 10 }, null, 10, null],
    ['purchase', { archiveRetailPrice: 30 }, null, 20, 30],
    ['inventoryCheck', {}, null, null, null],
  ] as const)('%s, %o, shown by %s', (scene, prices, displayRatio, costPrice, retailPrice) => {
    const policy = policyOf({ scene, isNewProductDraft: true })
    // Undefined prices leave the whole cell undefined, which is the case of a size not yet on the
    // line.
    const allocation = prices && { ...cell, ...prices }
    expect(resolveCartMatrixRowPrices({ policy, allocation, catalogSku, displayRatio })).toEqual({
      costPrice,
      retailPrice,
    })
  })
})

// A number still being typed, such as "12." or ".5", is accepted. Signs, currency marks, exponents
// and too large a figure give null rather than a partly read price. The tuple type on the mapped
// rows keeps them in the shape that test.each expects.
test.each<[text: string, price: number | null]>([
  [' 12.5 ', 12.5],
  ['12.', 12],
  ['.5', 0.5],
  ['0', 0],
  ...['.', '', '5..', '-3', '¥5', '1e3', '100000000000', '1.2.3'].map((text): [string, null] => [
    text,
    null,
  ]),
])('the price "%s" is %s', (text, price) => {
  expect(parseMatrixMoneyInput(text)).toBe(price)
})

// Text is taken whole or not at all: "12件" isn't cut to 12 and "3.7" isn't rounded, but leading
// zeros are dropped.
test.each([
  ['12件', null],
  ['3.7', null],
  ['007', 7],
  ['-1', null],
  ['件', null],
  [' ', null],
])('the quantity "%s" is %s', (text, quantity) => {
  expect(parseMatrixQuantityInput(text)).toBe(quantity)
})

// 999 is the last figure shown in full. 5 / 3 is cut to 1.6, not rounded to 1.7. A hidden stock of
// -3 also reports that it isn't negative, so that its sign doesn't show through the mask.
test.each([
  [1000, true, true, '(999+)', false],
  [999, true, true, '(999)', false],
  [2.5, true, true, '(2.5)', false],
  [5 / 3, true, true, '(1.6)', false],
  [-3, true, true, '(-3)', true],
  [null, true, true, '(-)', false],
  [-3, false, true, '(-)', false],
  [-3, true, false, '(****)', false],
])(
  'a stock of %s reads (known %s, visible %s) %s',
  (stock, isKnown, isVisible, text, isNegative) => {
    const rights = { canAccuratelyCalculate: isKnown, canViewQuantity: isVisible }
    expect(resolveMatrixSizeInventoryHint(stock, rights)).toEqual({ text, isNegative })
  },
)

it('heads a list of sizes and shows no zeros in it', () => {
  expect(buildSizePanelHeaderModel({ quantityMode: 'inventory' })).toMatchObject({
    rightLabel: '库存',
    qtyColumnWidth: 104,
    alignQtyHeaderWithControl: false,
  })
  // Quantities below the row use headerColumnLabel, which is missing here, so there is no heading
  // and the opening-stock layout isn't used either.
  const below = { quantityMode: 'editable', quantityPlacement: 'expandedDetail' } as const
  expect(
    buildSizePanelHeaderModel({ ...below, sizeRowColumnLayout: 'initStockCreate' }),
  ).toMatchObject({
    rightLabel: undefined,
    useInitStockCreateHeader: false,
  })
  // Zero and negative quantities come out blank at the least width of 44; six digits widen the
  // field to 62.
  const widths = [0, -2, 12, 123456].map((quantity) => {
    const { displayedQty, qtyInputWidth } = buildSizeRowQuantityModel({ quantity })
    return [displayedQty, qtyInputWidth]
  })
  expect(widths).toEqual([
    ['', 44],
    ['', 44],
    ['12', 44],
    ['123456', 62],
  ])
  // "toString" exists on every plain object, so it shows that inherited names aren't taken for
  // roles: it gets the price weight of 0.95.
  expect(['diff', 'quantity', 'toString'].map(resolveMatrixColumnFlexGrow)).toEqual([
    0.9, 1.45, 0.95,
  ])
})

it('names fields in the words of the shop, and shares a tip between the panes of an exchange', () => {
  expect(refinementSizeQuantityWithColor('红', 'M')).toBe('红·M·数量')
  expect(attributePickerNewName('size', { color: '花色', size: '码数' })).toBe('新建码数')
  // A blank name for the axis gives way to the default word.
  expect(attributePickerNewName('size', { color: '花色', size: ' ' })).toBe('新建尺码')
  const panes = ['salesExchangeOut', 'salesExchangeReturn'] as const
  // A set of size one proves that both panes resolve to the same tip.
  expect(new Set(panes.map(resolveColumnHeaderBatchFillTipSceneFromCart)).size).toBe(1)
  expect(resolveColumnHeaderBatchFillTipSceneFromFormHost('sales')).toBeNull()
})
