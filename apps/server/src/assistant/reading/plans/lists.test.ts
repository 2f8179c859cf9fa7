/*
 * Sentences go through planScreenAction with planSentence as the rule, on four made-up screens,
 * and what comes back is compared: steps to carry out, or questions still pending. The screens are
 * built once and shared by the cases, so a case picks one by its key and must not change it. The
 * tables go from one step per sentence to several steps in a fixed order, and end with sentences
 * that give only a question. Between them stand the cases that depend on more than one sentence or
 * list: switching lists, answering a question, and naming a list by its verb.
 */
import { buildScreenAgentRequestPayload, type ScreenAgentToolName } from '@corvane/shared/ai'
import { expect, it } from 'vitest'
import { planScreenAction } from '../../screenAgent/planner'
import { planSentence } from './planScreen'

const RULES = { planScreen: planSentence }

/**
 * A line without label or cells: "第一行" can therefore only be found by its position in the list,
 * and no colour or size is held yet. With specMode "multi" it has several specs, which decides
 * whether a bare count is clear or has to be asked about.
 */
const line = (lineRef: string, collectionRef: string, specMode = 'single') => ({
  lineRef,
  collectionRef,
  specMode,
  isNewProductDraft: false,
  canRegisterSpecs: specMode === 'multi',
  quantity: 0,
})

const rights = { canEdit: true, canViewPrice: true, canViewInventory: true }
const LIST_TOOLS: readonly ScreenAgentToolName[] = [
  'addExistingProduct',
  'setLineQuantities',
  'removeLines',
  'clearCollection',
]

/**
 * Each screen offers its own tools and lists. Return and check have a single line "a" and a multi
 * line "b", so the same words can be tried on both kinds. Only the exchange has two lists, with
 * the returned goods active at first and a button that opens the other; its lines "back" and "out"
 * show which list a step was meant for.
 */
const SCREENS = {
  return: buildScreenAgentRequestPayload('purchaseReturn', {
    context: {
      ...rights,
      activeCollectionRef: 'purchaseReturn',
      supplierId: null,
      supplierLocked: false,
      productLines: [line('a', 'purchaseReturn'), line('b', 'purchaseReturn', 'multi')],
    },
    operables: [],
    toolNames: [...LIST_TOOLS, 'changeDealPrices', 'resolvePurchaseReturnSupplier'],
  }),
  exchange: buildScreenAgentRequestPayload('salesReturnExchange', {
    context: {
      ...rights,
      activeCollectionRef: 'salesExchangeReturn',
      customerId: null,
      customerLocked: false,
      productLines: [line('back', 'salesExchangeReturn'), line('out', 'salesExchangeOut')],
    },
    operables: [
      {
        targetRef: 'collections/salesExchangeOut/activate',
        type: 'button',
        label: '换出商品',
        aliases: ['换出'],
      },
    ],
    toolNames: [...LIST_TOOLS, 'changeDealPrices', 'resolveSalesCustomer'],
  }),
  check: buildScreenAgentRequestPayload('inventoryCheck', {
    context: {
      ...rights,
      activeCollectionRef: 'inventoryCheck',
      productLines: [line('a', 'inventoryCheck'), line('b', 'inventoryCheck', 'multi')],
    },
    operables: [],
    toolNames: [...LIST_TOOLS, 'restoreInventoryCheckBookQuantities'],
  }),
  transfer: buildScreenAgentRequestPayload('inventoryTransfer', {
    context: {
      ...rights,
      activeCollectionRef: 'inventoryTransfer',
      currentShopId: 'own',
      sourceShopId: 'own',
      sourceShopName: '总店',
      targetShopId: null,
      targetShopName: null,
      productLines: [line('a', 'inventoryTransfer')],
    },
    operables: [],
    toolNames: [...LIST_TOOLS, 'resolveTransferShop', 'fillTransferQuantitiesFromStock'],
  }),
}

const ALL = { scope: 'all' }
const only = (lineRef: string) => ({ scope: 'lines', lineRefs: [lineRef] })
/**
 * Plans count in "piece" or "pack", while a step that adds goods keeps the spoken unit, such as 件.
 */
const pieces = (kind: string, quantity: number) => ({
  quantityPlan: { kind, quantity, unit: 'piece' },
})

// One sentence, one step. "第一行改成五件" means the single line "a", so the plan is set_single with 5;
// "第二行每个规格改成五件" means the multi line "b" and says each spec, so it is set_all with 5. The verb may
// depend on the screen: three pieces that are left over or really there on a stocktake are entered
// just as three that are returned. The arguments listed are only those that matter for the case; a
// step may have more.
it.each<[keyof typeof SCREENS, string, ScreenAgentToolName, object]>([
  [
    'return',
    '第一行改成五件',
    'setLineQuantities',
    { target: only('a'), ...pieces('set_single', 5) },
  ],
  [
    'return',
    '第二行每个规格改成五件',
    'setLineQuantities',
    { target: only('b'), ...pieces('set_all', 5) },
  ],
  [
    'return',
    '全部各改成两盒',
    'setLineQuantities',
    { quantityPlan: { kind: 'set_all', quantity: 2, unit: 'pack' } },
  ],
  ['return', '第一行再加两件', 'addExistingProduct', { lineRef: 'a', quantity: 2, unit: '件' }],
  ['return', '删掉第一行和第二行', 'removeLines', { lineRefs: ['a', 'b'] }],
  ['return', '2001退三件', 'addExistingProduct', { productCode: '2001', quantity: 3 }],
  ['check', '2001还剩三件', 'addExistingProduct', { productCode: '2001', quantity: 3 }],
  [
    'check',
    '2001M三件L四件',
    'addExistingProduct',
    { matrixQuantities: [{ quantity: 3 }, { quantity: 4 }] },
  ],
  ['return', '退2001，三件', 'addExistingProduct', { productCode: '2001', quantity: 3 }],
  ['return', '2001退三件三十', 'addExistingProduct', { quantity: 3, unitPrice: 30 }],
  ['check', '2001没有了', 'addExistingProduct', { productCode: '2001', quantity: 0 }],
  [
    'check',
    '2001M三，L四',
    'addExistingProduct',
    { matrixQuantities: [{ quantity: 3 }, { quantity: 4 }] },
  ],
  ['return', '2001坏了两件', 'addExistingProduct', { productCode: '2001', quantity: 2 }],
  ['transfer', '东门店', 'resolveTransferShop', { role: 'target', identity: '东门店' }],
  ['check', '2001实际三件', 'addExistingProduct', { productCode: '2001', quantity: 3 }],
  ['check', '另起一行2001三件', 'addExistingProduct', { quantity: 3, forceNewLine: true }],
  ['check', '第一行五件', 'setLineQuantities', { target: only('a'), ...pieces('set_single', 5) }],
  ['transfer', '发到东门店', 'resolveTransferShop', { role: 'target', identity: '东门店' }],
  ['transfer', '全部调走', 'fillTransferQuantitiesFromStock', { target: ALL }],
  ['return', '删掉第二行', 'removeLines', { lineRefs: ['b'] }],
  ['return', '清空', 'clearCollection', {}],
  ['return', '退2001三件', 'addExistingProduct', { productCode: '2001', quantity: 3 }],
  ['return', '退给广州制衣', 'resolvePurchaseReturnSupplier', { name: '广州制衣' }],
  ['check', '第二行恢复账面', 'restoreInventoryCheckBookQuantities', { target: only('b') }],
  ['check', '全部恢复成账面数量', 'restoreInventoryCheckBookQuantities', { target: ALL }],
  ['transfer', '调到东门店', 'resolveTransferShop', { role: 'target', identity: '东门店' }],
  ['transfer', '从本店调出', 'resolveTransferShop', { role: 'source', identity: '本店' }],
  ['transfer', '调出2001三件', 'addExistingProduct', { productCode: '2001', quantity: 3 }],
  ['transfer', '按库存填数量', 'fillTransferQuantitiesFromStock', { target: ALL }],
  ['transfer', '全部改成两件', 'setLineQuantities', { target: ALL, ...pieces('set_all', 2) }],
])('on %s, %s is %s', async (screen, text, toolName, args) => {
  const { steps, pending } = await planScreenAction(RULES, SCREENS[screen], text)
  // Checked before the steps, so that a sentence which was only partly understood fails here and
  // shows its question.
  expect(pending).toEqual([])
  // The array has to match in length as well, so a second step would fail the case even if the
  // first is right.
  expect(steps).toMatchObject([{ toolName, args }])
})

it('follows the list that is named, and the one that was just opened', async () => {
  // The same "第一行" comes twice and means a different line each time. At first the returned goods
  // are active, so it is "back"; after the switch it is "out". The discount in between names its
  // list itself and reaches it before the switch. 八折 leaves eighty percent of the price, hence the
  // value of -20.
  const said = '第一行改成两件，换出的都打八折，切换到换出，第一行改成三件'
  const { steps } = await planScreenAction(RULES, SCREENS.exchange, said)
  expect(steps).toMatchObject([
    { args: { collectionRef: 'salesExchangeReturn', target: only('back') } },
    { toolName: 'changeDealPrices', args: { collectionRef: 'salesExchangeOut', value: -20 } },
    { op: 'tap', targetRef: 'collections/salesExchangeOut/activate' },
    { args: { collectionRef: 'salesExchangeOut', target: only('out') } },
  ])
})

// Here the order counts: the customer, supplier or shop comes before the goods, even where it is
// said last, as in "退2001三件给广州制衣". In an exchange the returned goods come before those that are
// handed out. What the second half leaves out is taken from the first: 红色M换L takes back one red M
// and hands out one red L.
it.each<[keyof typeof SCREENS, string, object[]]>([
  ['return', '退2001三件给广州制衣', [{ name: '广州制衣' }, { productCode: '2001' }]],
  ['transfer', '调2001三件到东门店', [{ identity: '东门店' }, { productCode: '2001' }]],
  [
    'exchange',
    '客户王姐退2001两件换2002一件',
    [
      { name: '王姐' },
      { collectionRef: 'salesExchangeReturn', productCode: '2001', quantity: 2 },
      { collectionRef: 'salesExchangeOut', productCode: '2002', quantity: 1 },
    ],
  ],
  [
    'transfer',
    '从总店调2001三件到东门店',
    [{ role: 'source' }, { role: 'target', identity: '东门店' }, { productCode: '2001' }],
  ],
  // Another shop sends its goods itself: the device refuses the first step, and comes to no second.
  [
    'transfer',
    '东门店调过来2001三件',
    [{ role: 'source', identity: '东门店' }, { productCode: '2001' }],
  ],
  [
    'exchange',
    '2001换2002红色M',
    [{ productCode: '2001' }, { productCode: '2002', matrixQuantities: [{ axis1Value: '红色' }] }],
  ],
  ['transfer', '东门店要2001三件', [{ identity: '东门店' }, { productCode: '2001' }]],
  ['return', '给广州制衣退2001三件', [{ name: '广州制衣' }, { productCode: '2001' }]],
  [
    'exchange',
    '王姐退2001红色M换L',
    [
      { name: '王姐' },
      { matrixQuantities: [{ axis1Value: '红色', axis2Value: 'M', quantity: 1 }] },
      { matrixQuantities: [{ axis1Value: '红色', axis2Value: 'L', quantity: 1 }] },
    ],
  ],
  [
    'exchange',
    '退袜子一双换成外套两件',
    [
      { collectionRef: 'salesExchangeReturn', productName: '袜子', quantity: 1 },
      { collectionRef: 'salesExchangeOut', productName: '外套', quantity: 2 },
    ],
  ],
  [
    'exchange',
    '2001红M两件换成黑M一件',
    [
      { matrixQuantities: [{ axis1Value: '红', quantity: 2 }] },
      { matrixQuantities: [{ axis1Value: '黑', quantity: 1 }] },
    ],
  ],
  [
    'exchange',
    '2001换成2002',
    [
      { collectionRef: 'salesExchangeReturn', productCode: '2001' },
      { collectionRef: 'salesExchangeOut', productCode: '2002' },
    ],
  ],
])('on %s, %s is several wishes', async (screen, text, args) => {
  const { steps, pending } = await planScreenAction(RULES, SCREENS[screen], text)
  expect(pending).toEqual([])
  // Only the arguments are compared, in order and in number; a wrong tool with the right arguments
  // would pass here, which the first table would catch for single steps.
  expect(steps).toMatchObject(args.map((each) => ({ args: each })))
})

it('changes each colour and size once the user has said so', async () => {
  const said = '第二行改成五件'
  const { pending } = await planScreenAction(RULES, SCREENS.return, said)
  // The open question travels in the history: the assistant's turn holds the pending groups as
  // JSON, and the next sentence is planned with it. "每个规格" alone names neither line nor count, so
  // both "b" and the 5 must come from there.
  const history = [
    { role: 'user', text: said },
    { role: 'assistant', text: JSON.stringify({ screenAgentPendingGroups: pending }) },
  ] as const
  const { steps } = await planScreenAction(RULES, SCREENS.return, '每个规格', { history })
  expect(steps).toMatchObject([{ args: { target: only('b'), ...pieces('set_all', 5) } }])
})

it('changes all goods of a list that is named by its verb', async () => {
  const { steps } = await planScreenAction(RULES, SCREENS.exchange, '退的打九折')
  expect(steps).toMatchObject([{ args: { collectionRef: 'salesExchangeReturn', target: ALL } }])
  // Without the verb nothing says which of the two lists is meant, so the same discount must not
  // lead to any step.
  expect((await planScreenAction(RULES, SCREENS.exchange, '打九折')).steps).toEqual([])
})

// Each of these lacks something or can be taken in two ways. Five pieces for a multi line may be
// meant for each spec or in all; 八十 may be pieces or yuan; a third line doesn't exist where there
// are two. A stocktake wants the total, so adding to it is turned down, and saving is left to the
// user. The wording is compared exactly, so a changed question has to be changed here too.
it.each<[keyof typeof SCREENS, string, string]>([
  ['return', '第二行改成五件', '每个规格5件，还是合计5件？'],
  ['return', '全部改成五件', '每个规格5件，还是合计5件？'],
  ['return', '第三行改成五件', '没有第三行'],
  ['return', '合计五件', '请说每个颜色尺码各几件'],
  ['check', '第一行加两件', '盘点请直接说一共有几件'],
  ['check', '2001红色M', '“2001红色M”盘到几件？'],
  ['return', '两件', '“两件”说的是哪款商品？'],
  ['check', '2001再加两件', '盘点请直接说一共有几件'],
  ['return', '第一行改成八十', '80件，还是80元？'],
  ['transfer', '保存', '请您自己点保存'],
])('on %s, %s has to be asked about', async (screen, text, question) => {
  const { steps, pending } = await planScreenAction(RULES, SCREENS[screen], text)
  // A question must not come with a step that is already carried out.
  expect(steps).toEqual([])
  expect(pending).toMatchObject([{ question }])
})
