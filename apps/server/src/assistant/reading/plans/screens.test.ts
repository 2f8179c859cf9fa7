/*
 * Runs spoken sentences through `planScreenAction` with the rules as planner and compares the
 * steps and open questions that come back. The pages at the top differ in their lines, fields and
 * tools, and these decide which step the same kind of sentence turns into. Tables with `toEqual`
 * pin whole steps, while those with `toMatchObject` name only the fields that matter. In the
 * latter the length of a list still counts, so an empty list means no step at all.
 */
import {
  buildScreenAgentRequestPayload,
  type ScreenAgentOperable,
  type ScreenAgentScreenId,
} from '@corvane/shared/ai'
import { describe, expect, it } from 'vitest'
import { planScreenAction, type ScreenPlanner } from '../../screenAgent/planner'
import { NO_WORDS } from '../words/words'
import { planSentence } from './planScreen'

/** Goods that this shop has by their names alone. */
const NAMED = ['百褶裙', 'T恤', '连衣裙', '外套', '牛仔裤', '袜子']
/**
 * Answers the same whatever it is asked. No number is among these goods, so "26246" or "K305" has
 * to be recognised by its form or from the page.
 */
const findWords = async () => ({
  ...NO_WORDS,
  products: NAMED.map((name) => ({ number: '', name })),
})
/**
 * Puts the fixed words into each wish, so that the rules run without a shop's real goods behind
 * them.
 */
const RULES: ScreenPlanner = {
  planScreen: (wish) => planSentence({ ...wish, findWords }),
}

/**
 * The least a product line needs. Fields spread after it win, which is how the pages below turn it
 * into a draft or a line in several sizes.
 */
const line = (lineRef: string) => ({
  lineRef,
  specMode: 'single' as const,
  isNewProductDraft: false,
  canRegisterSpecs: true,
  quantity: 0,
})

/**
 * Only the first line has a field for its quantity and only the second a button to delete it.
 * "第一行改成五件" and "删掉第二行" each find the one they need.
 */
const operables: ScreenAgentOperable[] = [
  { targetRef: 'document/remark', type: 'input', label: '备注', value: '' },
  { targetRef: 'toolbar/ocr', type: 'button', label: '拍照识别' },
  { targetRef: 'cart/lines/a/qty', type: 'input', label: '第1行数量', value: 1, lineRef: 'a' },
  { targetRef: 'cart/lines/b/delete', type: 'button', label: '删除第2行', lineRef: 'b' },
]

/**
 * Without `configureProductLine`, a new quantity for a line can only go into its field on the
 * page.
 */
const SALES = buildScreenAgentRequestPayload('sales', {
  context: { productLines: [line('a'), line('b')] },
  operables,
  toolNames: ['addSalesProduct', 'changeSalePrices', 'resolveSalesCustomer'],
})

/**
 * The same page with one tool more. A line can be changed through `configureProductLine` here, so
 * "第一个改成五件" becomes a tool call with a quantity plan instead of a value for a field.
 */
const TILL = buildScreenAgentRequestPayload('sales', {
  context: { productLines: [line('a'), line('b')] },
  operables,
  toolNames: [
    'addSalesProduct',
    'changeSalePrices',
    'resolveSalesCustomer',
    'configureProductLine',
  ],
})

/**
 * An empty return. Its steps must carry `collectionRef`, which the sales page has no use for.
 */
const RETURN = buildScreenAgentRequestPayload('purchaseReturn', {
  context: {
    activeCollectionRef: 'purchaseReturn',
    canEdit: true,
    canViewPrice: true,
    canViewInventory: true,
    supplierId: null,
    supplierLocked: false,
    productLines: [],
  },
  operables: [],
  toolNames: ['addExistingProduct', 'changeDealPrices', 'resolvePurchaseReturnSupplier'],
})

/**
 * The label serves as the reference of the line, too, so an expected `lineRef` such as "2001/百褶裙"
 * is just the label.
 */
const product = (label: string, fields: object = {}) => ({ ...line(label), label, ...fields })
/**
 * A draft of new goods, whose colours and sizes are not registered yet.
 */
const NEW = { isNewProductDraft: true, canRegisterSpecs: false }

/**
 * One line of each sort: known goods in several colours and sizes, known goods of a single kind,
 * and a draft. The same words lead to different arguments for each of them.
 */
const COUNTER = buildScreenAgentRequestPayload('sales', {
  context: {
    productLines: [
      product('T1003', { specMode: 'multi' }),
      product('2001/百褶裙'),
      product('K777', NEW),
    ],
  },
  operables: [],
  toolNames: ['addSalesProduct', 'configureProductLine', 'changeSalePrices'],
})

/**
 * Keeps the tools of the counter but no lines, so that goods in a sentence can only be new ones on
 * the page.
 */
const EMPTY = buildScreenAgentRequestPayload('sales', {
  ...COUNTER.snapshot,
  context: { productLines: [] },
})

/**
 * The form for one new product. A sentence that names no goods is about this draft, and pieces
 * counted here are opening stock.
 */
const FORM = buildScreenAgentRequestPayload('salesDraft', {
  context: { productLines: [{ ...line('draft'), ...NEW }] },
  operables: [{ targetRef: 'form/openingStock', type: 'input', label: '期初库存', value: 0 }],
  toolNames: ['configureProductLine'],
})

/**
 * Has a field for the amount paid, which "赊账" and "实付三千五" write to.
 */
const PURCHASE = buildScreenAgentRequestPayload('purchase', {
  context: { productLines: [product('K300', NEW)] },
  operables: [
    ...operables,
    { targetRef: 'document/paidAmount', type: 'input', label: '实付', value: 0 },
  ],
  toolNames: ['addProduct', 'changeCostPrices', 'configureProductLine'],
})

/**
 * "第三行" must find `z` by its label although it comes second in the list; counting places would
 * find nothing there.
 */
const SLIP = buildScreenAgentRequestPayload('purchaseOcr', {
  // The second row was skipped.
  context: {
    productLines: [
      { ...line('x'), label: '第1行 K1023' },
      { ...line('z'), label: '第3行 T88' },
    ],
  },
  operables: [],
  toolNames: ['rematchOcrProduct'],
})

/**
 * `satisfies` checks the names of the screens but keeps the exact keys, so a row of the table
 * below can only name one of these four.
 */
const SCREENS = {
  sales: SALES,
  purchase: PURCHASE,
  purchaseOcr: SLIP,
  purchaseReturn: RETURN,
} satisfies Partial<Record<ScreenAgentScreenId, typeof SALES>>

describe('the rules understand', () => {
  // Builds the expected tool call, so that the tables show little more than the arguments.
  const invoke = (toolName: string, args: object) => ({ op: 'invoke', toolName, args })
  const add = (args: object) => invoke('addSalesProduct', args)
  // The cell that most rows share. Spread with another `axis2Value` it becomes a red L.
  const red = { axis1Value: '红色', axis2Value: 'M' }

  // Each row is a screen, a sentence and the one step it must come to. Discounts are changes in
  // percent: "八五折" is -15 and "九折" is -10. "两盒，一盒十二件" is 2 × 12 = 24 pieces, and "红黑SM各两件" makes
  // four cells of two. The three orders in which K305 is said must give the same step.
  it.each([
    [
      'sales',
      '26246 红色 M 两件',
      add({ productCode: '26246', unit: '件', matrixQuantities: [{ ...red, quantity: 2 }] }),
    ],
    [
      'sales',
      '二六二四六红色M两件',
      add({ productCode: '26246', unit: '件', matrixQuantities: [{ ...red, quantity: 2 }] }),
    ],
    [
      'sales',
      'T1003两件单价八十',
      add({ productCode: 'T1003', unit: '件', quantity: 2, salePrice: 80 }),
    ],
    ['sales', '百褶裙三件', add({ productName: '百褶裙', unit: '件', quantity: 3 })],
    ['sales', '客户王五', invoke('resolveSalesCustomer', { name: '王五' })],
    ['sales', '客户13800001111', invoke('resolveSalesCustomer', { phone: '13800001111' })],
    [
      'sales',
      '全部便宜五块',
      invoke('changeSalePrices', { target: { scope: 'all' }, operation: 'delta', value: -5 }),
    ],
    [
      'sales',
      '第二行打八五折',
      invoke('changeSalePrices', {
        target: { scope: 'lines', lineRefs: ['b'] },
        operation: 'percent',
        value: -15,
      }),
    ],
    ['sales', '第一行改成五件', { op: 'setValue', targetRef: 'cart/lines/a/qty', value: 5 }],
    ['sales', '删掉第二行', { op: 'tap', targetRef: 'cart/lines/b/delete' }],
    ['sales', '备注写加急', { op: 'setValue', targetRef: 'document/remark', value: '加急' }],
    ['sales', '打开拍照识别', { op: 'tap', targetRef: 'toolbar/ocr' }],
    ...[
      'K305红黑SM各两件进价三十',
      'K305红黑SM，各两件，进价三十块',
      'K305进价三十红黑SM各两件',
    ].map(
      (text) =>
        [
          'purchase',
          text,
          invoke('addProduct', {
            productCode: 'K305',
            unit: '件',
            specMode: 'multi',
            matrixQuantities: [
              { axis1Value: '红', axis2Value: 'S', quantity: 2 },
              { axis1Value: '红', axis2Value: 'M', quantity: 2 },
              { axis1Value: '黑', axis2Value: 'S', quantity: 2 },
              { axis1Value: '黑', axis2Value: 'M', quantity: 2 },
            ],
            costPrice: 30,
          }),
        ] as const,
    ),
    [
      'purchase',
      '2001三件三十五块五，售价一千二',
      invoke('addProduct', {
        productCode: '2001',
        unit: '件',
        quantity: 3,
        costPrice: 35.5,
        retailPrice: 1200,
      }),
    ],
    [
      'purchase',
      '今天进货连衣裙红色两件黑色三件，五十块一件',
      invoke('addProduct', {
        productName: '连衣裙',
        unit: '件',
        specMode: 'multi',
        matrixQuantities: [
          { axis1Value: '红色', quantity: 2 },
          { axis1Value: '黑色', quantity: 3 },
        ],
        costPrice: 50,
      }),
    ],
    [
      'purchase',
      'K500XL十一件五十',
      invoke('addProduct', {
        productCode: 'K500',
        unit: '件',
        specMode: 'multi',
        matrixQuantities: [{ axis2Value: 'XL', quantity: 11 }],
        costPrice: 50,
      }),
    ],
    [
      'purchase',
      'K500红色，黑色，各三件',
      invoke('addProduct', {
        productCode: 'K500',
        unit: '件',
        specMode: 'multi',
        matrixQuantities: [
          { axis1Value: '红色', quantity: 3 },
          { axis1Value: '黑色', quantity: 3 },
        ],
      }),
    ],
    [
      'purchase',
      'K400白色连衣裙M五件',
      invoke('addProduct', {
        productCode: 'K400连衣裙',
        unit: '件',
        specMode: 'multi',
        matrixQuantities: [{ axis1Value: '白色', axis2Value: 'M', quantity: 5 }],
      }),
    ],
    [
      'purchase',
      'K999两盒，一盒十二件，一件三十',
      invoke('addProduct', { productCode: 'K999', quantity: 24, unit: '件', costPrice: 30 }),
    ],
    [
      'purchase',
      '新建305，再来两件',
      invoke('addProduct', { productCode: '305', forceNew: true, quantity: 2, unit: '件' }),
    ],
    [
      'purchase',
      '进价都改成三十',
      invoke('changeCostPrices', { target: { scope: 'all' }, operation: 'set', value: 30 }),
    ],
    ['purchase', '赊账', { op: 'setValue', targetRef: 'document/paidAmount', value: 0 }],
    ['purchase', '实付三千五', { op: 'setValue', targetRef: 'document/paidAmount', value: 3500 }],
    [
      'purchase',
      '进价都加一块',
      invoke('changeCostPrices', { target: { scope: 'all' }, operation: 'delta', value: 1 }),
    ],
    [
      'purchaseOcr',
      '第一行是2001',
      invoke('rematchOcrProduct', { lineRef: 'x', productCode: '2001' }),
    ],
    [
      'purchaseOcr',
      '第三行是K305，三件进价三十',
      invoke('rematchOcrProduct', {
        lineRef: 'z',
        productCode: 'K305',
        quantity: 3,
        unitPrice: 30,
      }),
    ],
    ['purchaseReturn', '退给abc服饰', invoke('resolvePurchaseReturnSupplier', { name: 'abc服饰' })],
    [
      'purchaseReturn',
      '加2001红色M三件',
      invoke('addExistingProduct', {
        collectionRef: 'purchaseReturn',
        productCode: '2001',
        unit: '件',
        matrixQuantities: [{ ...red, quantity: 3 }],
      }),
    ],
    [
      'purchaseReturn',
      '全部打九折',
      invoke('changeDealPrices', {
        collectionRef: 'purchaseReturn',
        target: { scope: 'all' },
        operation: 'percent',
        value: -10,
      }),
    ],
  ] as const)('on %s: %s', async (screen, text, step) => {
    const action = await planScreenAction(RULES, SCREENS[screen], text)
    // Compared as a whole: a question left open fails the row even where the step is right.
    expect(action.pending).toEqual([])
    expect(action.steps).toEqual([step])
  })

  // The unit is left out by default, because a cell set to 0, as in "T1003白色不要了", carries none.
  const patch = (cells: object[], unit = {}) => ({
    quantityPlan: { kind: 'patch_cells', cells, ...unit },
  })
  // One price for the whole line. The role tells the cost, the deal and the retail price of the
  // archive apart.
  const price = (role: string, change: object) => ({
    pricingPlan: [{ scope: 'all', role, price: change }],
  })
  // The line in several sizes is addressed by its number, while the draft and the single line go
  // by `lineRef`.
  const T1003 = { targetIdentity: 'T1003' }
  const K777 = { lineRef: 'K777' }
  const pieces = { unit: 'piece' }

  // Every row gives the whole arguments of one `configureProductLine`. K777 is single so far, so
  // counting its "红色M" has to turn it to several specs as well; T1003 needs no such change. "只要"
  // replaces the cells, where "改成" patches the one that is named. Colours added, removed or
  // renamed are changes of an axis and leave the quantities out.
  it.each<[string, object]>([
    ['T1003红色M改成十件', { ...T1003, ...patch([{ ...red, quantity: 10 }], pieces) }],
    [
      'T1003每个规格改成2件',
      { ...T1003, quantityPlan: { kind: 'set_all', quantity: 2, ...pieces } },
    ],
    [
      't1003只要黑色十件',
      {
        ...T1003,
        quantityPlan: {
          kind: 'replace_cells',
          cells: [{ axis1Value: '黑色', quantity: 10 }],
          ...pieces,
        },
      },
    ],
    [
      '百褶裙改成三件',
      { lineRef: '2001/百褶裙', quantityPlan: { kind: 'set_single', quantity: 3, ...pieces } },
    ],
    [
      'K777红色M改成十件',
      { ...K777, targetMode: 'multi', ...patch([{ ...red, quantity: 10 }], pieces) },
    ],
    ['第二行按盒卖', { lineRef: '2001/百褶裙', packPlan: { viewUnit: 'pack' } }],
    ['K777一盒十二件', { ...K777, packPlan: { unitName: '盒', ratio: 12 } }],
    ['K777改成多规格', { ...K777, targetMode: 'multi' }],
    ['K777成本六十', { ...K777, ...price('catalogCost', { kind: 'set', value: 60 }) }],
    ['T1003改成八十块', { ...T1003, ...price('saleDeal', { kind: 'set', value: 80 }) }],
    [
      'T1003红色便宜五块',
      {
        ...T1003,
        pricingPlan: [
          {
            scope: 'cells',
            role: 'saleDeal',
            cells: [{ axis1Value: '红色', price: { kind: 'delta', value: -5 } }],
          },
        ],
      },
    ],
    [
      'T1003加酒红和XL',
      {
        ...T1003,
        axisChanges: [
          { op: 'add', axis: 'axis1', valueName: '酒红' },
          { op: 'add', axis: 'axis2', valueName: 'XL' },
        ],
      },
    ],
    ['T1003白色不要了', { ...T1003, ...patch([{ axis1Value: '白色', quantity: 0 }]) }],
    [
      'K777去掉白色',
      { ...K777, axisChanges: [{ op: 'remove', axis: 'axis1', valueName: '白色' }] },
    ],
    [
      'T1003白色改成米白',
      { ...T1003, axisChanges: [{ op: 'rename', axis: 'axis1', from: '白色', to: '米白' }] },
    ],
  ])('what a line is to become: %s', async (text, args) => {
    const { steps, pending } = await planScreenAction(RULES, COUNTER, text)
    // Steps and questions are compared together, so a failing row shows both at once.
    expect([steps, pending]).toEqual([[invoke('configureProductLine', args)], []])
  })

  // None of these sentences names the goods; they are about the draft of the form. Two prices in
  // one sentence, as in "进六十卖一百二", go into one pricing plan with 60 as cost and 120 as retail
  // price. The digits of a barcode stay text and are not read as a number.
  it.each<[string, object]>([
    ['成本六十', price('catalogCost', { kind: 'set', value: 60 })],
    ['售价按加价', price('archiveRetail', { kind: 'markup' })],
    [
      '红黑SM',
      {
        targetMode: 'multi',
        axisChanges: [
          { op: 'add', axis: 'axis1', valueName: '红' },
          { op: 'add', axis: 'axis1', valueName: '黑' },
          { op: 'add', axis: 'axis2', valueName: 'S' },
          { op: 'add', axis: 'axis2', valueName: 'M' },
        ],
      },
    ],
    [
      '进六十卖一百二',
      {
        pricingPlan: [
          ...price('catalogCost', { kind: 'set', value: 60 }).pricingPlan,
          ...price('archiveRetail', { kind: 'set', value: 120 }).pricingPlan,
        ],
      },
    ],
    ['售价九十九块九', price('archiveRetail', { kind: 'set', value: 99.9 })],
    ['条码六九零一二三四', { productFields: { barcode: '6901234' } }],
    ['款号K888', { productFields: { productCode: 'K888' } }],
    ['不分颜色尺码', { targetMode: 'single' }],
    [
      '红色M三件，黑色L两件',
      {
        targetMode: 'multi',
        openingStockPlan: {
          kind: 'patch_cells',
          cells: [
            { ...red, quantity: 3 },
            { axis1Value: '黑色', axis2Value: 'L', quantity: 2 },
          ],
          ...pieces,
        },
      },
    ],
    ['库存十件', { openingStockPlan: { kind: 'set_single', quantity: 10, ...pieces } }],
  ])('what a new product is: %s', async (text, args) => {
    const { steps, pending } = await planScreenAction(RULES, FORM, text)
    // The draft is the only line of the form, so its reference is the same for each row.
    const draft = { lineRef: 'draft', ...args }
    expect([steps, pending]).toEqual([[invoke('configureProductLine', draft)], []])
  })

  // An empty list stands for sentences that must not add goods, such as "30" or "2001 0件". Totals
  // are divided by the pieces: 300 for ten is 30 each, 300 for two and three is 60, and 12000 for
  // ten is 1200. "2001两件，2001两件" stays two steps. An empty object stands for a cell of which
  // nothing but its presence is tested.
  it.each<[string, readonly object[]]>([
    ['K888再加两件', [{ productCode: 'K888', quantity: 2 }]],
    ['来两件T恤', [{ productName: 'T恤', quantity: 2 }]],
    [
      '2001红色M两件L三件，再来一件黑色S',
      [
        {
          productCode: '2001',
          matrixQuantities: [
            { ...red, quantity: 2 },
            { ...red, axis2Value: 'L', quantity: 3 },
            { axis1Value: '黑色', axis2Value: 'S', quantity: 1 },
          ],
        },
      ],
    ],
    ['2001两件，2001两件', [{ quantity: 2 }, { quantity: 2 }]],
    ['2001两件，单价99', [{ productCode: '2001', quantity: 2, salePrice: 99 }]],
    ['2001，2002各两件', [{ quantity: 2 }, { productCode: '2002', quantity: 2 }]],
    ['红色连衣裙M两件', [{ productName: '连衣裙', matrixQuantities: [{ ...red, quantity: 2 }] }]],
    ['2001，红色，M，两件', [{ productCode: '2001', matrixQuantities: [{ ...red, quantity: 2 }] }]],
    [
      '2001M，L各两件',
      [
        {
          matrixQuantities: [
            { axis2Value: 'M', quantity: 2 },
            { axis2Value: 'L', quantity: 2 },
          ],
        },
      ],
    ],
    ['2001两件2002三件', [{ quantity: 2 }, { productCode: '2002', quantity: 3 }]],
    ['2001十件，一共三百', [{ productCode: '2001', quantity: 10, salePrice: 30 }]],
    ['2001红色两件黑色三件一共三百', [{ productCode: '2001', salePrice: 60 }]],
    ['2001两件180一件', [{ productCode: '2001', quantity: 2, salePrice: 180 }]],
    ['2001两件88一双', []],
    ['2001一件九十九块九毛', [{ quantity: 1, salePrice: 99.9 }]],
    ['2001十件，一共一万二', [{ quantity: 10, salePrice: 1200 }]],
    ['2001三十码两件', [{ productCode: '2001', matrixQuantities: [{ axis2Value: '30码' }] }]],
    ['2001红色S到L各一件', [{ matrixQuantities: [{}, { axis2Value: 'M' }, {}] }]],
    ['13800001111', []],
    ['2001 0件', []],
    ['袜子十块钱三双', []],
    ['老板，来两件2001', [{ productCode: '2001', quantity: 2 }]],
    [
      '2001黑M红L各一件',
      [
        {
          matrixQuantities: [
            { axis1Value: '黑', axis2Value: 'M' },
            { axis1Value: '红', axis2Value: 'L' },
          ],
        },
      ],
    ],
    ['30', []],
    ['次品一件', []],
    ['2001和2002各来两件', [{ quantity: 2 }, { productCode: '2002', quantity: 2 }]],
    ['外套再来两件', [{ productName: '外套', quantity: 2 }]],
    ['好的，给我来两件2001吧，谢谢', [{ productCode: '2001', quantity: 2 }]],
    ['牛仔裤三十码两条', [{ matrixQuantities: [{ axis2Value: '30码', quantity: 2 }] }]],
    ['百褶裙减一件', []],
    ['2001大码两件', [{ matrixQuantities: [{ axis2Value: '大码', quantity: 2 }] }]],
    ['2001雾霾蓝两件', [{ matrixQuantities: [{ axis1Value: '雾霾蓝', quantity: 2 }] }]],
    ['红色M两件', []],
    ['两千零一号两件', []],
    ['袜子不要了', []],
    ['两件2001八十', []],
  ])('goods however they are counted: %s', async (text, args) => {
    const { steps } = await planScreenAction(RULES, EMPTY, text)
    // Only the steps are compared here; what is asked in the rows without a step is left open.
    expect(steps).toMatchObject(args.map((each) => ({ toolName: 'addSalesProduct', args: each })))
  })

  it('all that is said of one product as one change of it', async () => {
    // Cost, retail price and colour are three parts, which have to be joined into a single call
    // for the same line.
    const { steps } = await planScreenAction(RULES, FORM, '成本六十，售价按加价，红色')
    const pricingPlan = [
      ...price('catalogCost', { kind: 'set', value: 60 }).pricingPlan,
      ...price('archiveRetail', { kind: 'markup' }).pricingPlan,
    ]
    const axisChanges = [{ op: 'add', axis: 'axis1', valueName: '红色' }]
    expect(steps).toEqual([
      invoke('configureProductLine', {
        lineRef: 'draft',
        targetMode: 'multi',
        pricingPlan,
        axisChanges,
      }),
    ])
    // Here the joining has to stop at the next product: the two cells of T1003 share one step with
    // 10 and 5 pieces, and 百褶裙 gets its own.
    const counted = await planScreenAction(
      RULES,
      COUNTER,
      'T1003红色M改成十件，黑色M改成五件，百褶裙改成三件',
    )
    expect(counted.steps).toMatchObject([
      { args: { ...T1003, quantityPlan: { cells: [{ quantity: 10 }, { quantity: 5 }] } } },
      { args: { lineRef: '2001/百褶裙' } },
    ])
  })

  it('several wishes in one sentence, each for itself', async () => {
    const { steps, groupRefsByStep, pending } = await planScreenAction(
      RULES,
      SALES,
      '2001两件，然后2002三件，保存',
    )
    // The two goods must stay apart and in the order in which they were said.
    expect(steps).toMatchObject([
      { args: { productCode: '2001', quantity: 2 } },
      { args: { productCode: '2002', quantity: 3 } },
    ])
    // Each step keeps a group of its own. Saving has none among them, as it yields a question on
    // this page and no step.
    expect(groupRefsByStep).toEqual([['wish1'], ['wish2']])
    expect(pending).toMatchObject([{ question: '请您自己点保存' }])
  })

  // Each row holds a sentence that leaves something open, the short answer to it, and the step
  // that the two come to together. "每个规格" alone says nothing; with "T1003改成两件" it sets 2 pieces
  // for each spec.
  it.each([
    ['T1003改成两件', '每个规格', { ...T1003, quantityPlan: { kind: 'set_all', quantity: 2 } }],
    ['红色M改成两件', 'T1003', { ...T1003, ...patch([{ ...red, quantity: 2 }]) }],
    ['百褶裙改成八十', '八十块', price('saleDeal', { kind: 'set', value: 80 })],
  ])('the answer to a question: %s, %s', async (said, answer, args) => {
    const { pending } = await planScreenAction(RULES, COUNTER, said)
    // The open questions go into the history as the assistant's message, in the JSON form from
    // which the planner reads them back.
    const asked = JSON.stringify({ screenAgentPendingGroups: pending })
    const history = [
      { role: 'user', text: said },
      { role: 'assistant', text: asked },
    ] as const
    const { steps } = await planScreenAction(RULES, COUNTER, answer, { history })
    expect(steps).toMatchObject([invoke('configureProductLine', args)])
    // The same open question, but followed by a full sentence of its own. It must add the new
    // goods instead of being taken for an answer.
    const next = await planScreenAction(RULES, COUNTER, '2001两件', { history })
    expect(next.steps).toMatchObject([{ toolName: 'addSalesProduct' }])
  })

  // Sentences with more than one reading, or with something in them that can't be done here.
  // "三十五十件" may be ten pieces at 35 or fifty at 30, and "两三件" gives no number at all. A plausible
  // step would be worse than a question, so none is allowed.
  it.each([
    '2001少一件',
    '2001退一件',
    '2001拿错了',
    '2001多少钱',
    '2001还有几件',
    '2001两三件',
    '2001一百二两件',
    '2001八十两件',
    '2001进价三十五十件',
    '二零零五十件',
    '2001两件，不对，蓝色',
    '客户王姐，不对，老王',
    '客户先付一百',
    '其余黑的一件',
    '290的外套一件',
    '2001一件2002一件',
    '王五要一件2001，不是，是老王',
    '袜子两三双',
    '袜子负三双',
    '退袜子一双',
    '2001进价三十块五十件',
    '2001进价三千五百件',
  ])('no colour, name or number in what may be something else: %s', async (text) => {
    const { steps, pending } = await planScreenAction(RULES, SALES, text)
    // Both halves are needed: no step may come out, and the sentence must not be passed over in
    // silence either.
    expect(steps).toEqual([])
    expect(pending).not.toEqual([])
  })

  // A customer and goods in one sentence become two steps, the customer first. A discount on goods
  // that are just being added comes as a second step, which finds them by `targetIdentity`. A
  // phone number alone is a customer here, though the page without lines adds no goods for it.
  it.each<[string, readonly object[]]>([
    ['老王要两件2001', [{ args: { name: '老王' } }, { args: { productCode: '2001' } }]],
    ['王姐2001两件', [{ args: { name: '王姐' } }, { args: { productCode: '2001' } }]],
    ['客户李四电话13800001111', [{ args: { name: '李四', phone: '13800001111' } }]],
    ['给老李', [{ args: { name: '老李' } }]],
    ['给王姐开单，2001两件', [{ args: { name: '王姐' } }, { args: { productCode: '2001' } }]],
    ['王五，2001两件', [{ args: { name: '王五' } }, { args: { productCode: '2001' } }]],
    ['老王，2001两件', [{ args: { name: '老王' } }, { args: { productCode: '2001' } }]],
    ['13800001111', [{ args: { phone: '13800001111' } }]],
    [
      '2001红M一件，黑M也一件',
      [{ args: { matrixQuantities: [{ axis1Value: '红' }, { axis1Value: '黑' }] } }],
    ],
    ['2001两件四十五一件', [{ args: { quantity: 2, salePrice: 45 } }]],
    ['2001，一件就行', [{ args: { quantity: 1 } }]],
    ['88十双，九块一双', [{ args: { productCode: '88', quantity: 10, salePrice: 9 } }]],
    [
      '26246一件26247一件',
      [{ args: { productCode: '26246' } }, { args: { productCode: '26247' } }],
    ],
    ['客户先锋服饰', [{ args: { name: '先锋服饰' } }]],
    ['款号2001，数量2', [{ args: { productCode: '2001', quantity: 2 } }]],
    ['2001两件半价', [{ args: { quantity: 2 } }, { args: { targetIdentity: '2001' } }]],
    ['散客', [{ args: { name: '散客' } }]],
    ['把最后一行删了', [{ targetRef: 'cart/lines/b/delete' }]],
    ['第一个改成五件', [{ args: { lineRef: 'a', quantityPlan: { quantity: 5 } } }]],
    ['整单九五折', [{ args: { target: { scope: 'all' }, value: -5 } }]],
    ['第二行便宜二十', [{ args: { target: { lineRefs: ['b'] }, operation: 'delta', value: -20 } }]],
    ['2001两件八折', [{ args: { quantity: 2 } }, { args: { targetIdentity: '2001' } }]],
    ['写个备注急单', [{ targetRef: 'document/remark', value: '急单' }]],
    ['备注不要了', [{ targetRef: 'document/remark', value: '' }]],
  ])('what people say at the till: %s', async (text, expected) => {
    const { steps, pending } = await planScreenAction(RULES, TILL, text)
    // The steps are matched in part, but the empty list of questions has to be met in full.
    expect([steps, pending]).toMatchObject([expected, []])
  })

  it('what it must not guess', async () => {
    // Keeps only the wording of the questions, in the order in which they are asked.
    const ask = async (text: string) =>
      (await planScreenAction(RULES, SALES, text)).pending.map(({ question }) => question)
    // Two colours and one count: 2 of each would be 4 pieces, 2 in all would be one of each.
    expect(await ask('2001红黑两件')).toEqual(['每个规格2件，还是合计2件？'])
    expect(await ask('第九行改成五件')).toEqual(['没有第九行'])
    expect(await ask('价格便宜五块')).toEqual(['“价格便宜五块”说的是全部，还是哪款商品？'])
    // Two customers with goods of their own can't share one document, so one question stands for
    // the whole sentence.
    expect(await ask('老王要两件2001，王姐要三件2002')).toEqual([
      '一张单只能开给一位客户，请分开说',
    ])
    // The total covers goods of two kinds, and no single price follows from 300.
    expect(await ask('外套一件，袜子一双，一共三百')).toEqual(['“一共三百”在这里做不了'])
    expect(await ask('嗯')).toEqual(['“嗯”没听懂，请换个说法'])
    // Any of them could be the name of new goods.
    for (const text of ['付现金', '三十块', '进价三十']) expect(await ask(text)).toHaveLength(1)
  })
})

it('gives up on nonsense at once, however often it is said', async () => {
  // 400 characters that could each begin or end a word. Reading them with ever more ways to cut
  // the text would run into the time limit of the test.
  const { steps } = await planScreenAction(RULES, COUNTER, '色件'.repeat(200))
  expect(steps).toEqual([])
})

it('takes what a shop calls its sizes as it is written', async () => {
  // The brackets in the name of the axis have a meaning in a regular expression. Put into a
  // pattern as they are, they would match "尺码cm" and miss the name as it is written.
  const context = { specAxes: { axis1: '颜色', axis2: '尺码(cm)' }, productLines: [] }
  const page = buildScreenAgentRequestPayload('sales', { ...SALES.snapshot, context })
  const { steps } = await planScreenAction(RULES, page, '2001红色尺码(cm)特长两件')
  // The name of the axis must be gone from the cell: "特长" is the size, and "尺码(cm)" only says
  // which axis it belongs to.
  const cell = { axis1Value: '红色', axis2Value: '特长', quantity: 2 }
  expect(steps).toMatchObject([{ args: { matrixQuantities: [cell] } }])
})
