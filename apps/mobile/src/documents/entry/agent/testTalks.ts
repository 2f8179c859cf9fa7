/** For tests: holds whole talks with the entry screens of the demo shop, and tells what stands on them in the end. */

import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ScreenAgentStep } from '@corvane/shared/ai'
import { allCells, isMatrixSkuState } from '@corvane/shared/catalog'
import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import { findShopWords } from '../../../../../server/src/assistant/reading/words/words'
import { createDemoShop } from '../../../../../server/src/seeds/demoShop'
import { openTestDatabase } from '../../../../../server/src/sync/testDatabase'
import { useScreenAgentConversationStore } from '../../../agent/run/conversations'
import { askRulesOf, openTestAgent, type TestAgent } from '../../../agent/testAgent'
import type { CartItem } from '../../../cart/line'
import { calculateSceneCartLineAmount } from '../../../cart/pricing/amounts'
import type { CartScene } from '../../../cart/scenes'
import { prepareAttributes } from '../../../cart/ui/attributes/creation'
import { useAttributeStore } from '../../../cart/ui/stores/attributeStore'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { connectCarts } from '../../../cart/ui/stores/connectCarts'
import { setDatabaseInstance } from '../../../database/instance'
import { recordsOf } from '../../../database/models'
import { setUpProjections } from '../../../database/projections/engine/engine'
import { openTestForm } from '../../../products/form/agent/testForm'
import { createPartnerQuoteRepository } from '../../../queries/partners/tradeFacts'
import { mobileContainer } from '../../../services/container'
import type { PickedSupplier } from '../../../services/selectorResults'
import { packUnit } from '../../../services/settings/switches'
import { openDevice } from '../../../services/sync/testDevices'
import { exchangeForm, readExchangeAmounts } from '../exchange/form'
import { getActualCashAmount } from '../exchange/state'
import { inventoryTransferForm } from '../inventory/forms'
import { choosePurchaseSupplier, purchaseCheckout } from '../purchase/checkout'
import { purchaseReturnForm } from '../purchaseReturn/form'
import { salesCheckout } from '../sales/checkout'
import type { ListAgentScreen } from './listPorts'
import { SCREENS, type ScreenOfTalk, type TalkScreen } from './testEntryScreens'

/** Whom goods come from and go back to until another is named. */
const USUAL_SUPPLIER = '晨曦服饰'
/** The form, where no lines stand. */
const NEW_PRODUCT = 'newProduct'

export interface Talk {
  readonly screen: TalkScreen | typeof NEW_PRODUCT
  /** What was scanned before anybody spoke: "26005 酒红 M 2 90", with or without colour, size and price. */
  readonly cart?: readonly string[]
  /** One after the other. What is said while a choice is open answers it, and ">2" taps on the second. */
  readonly sentences: readonly string[]
}

/** "sale | 26005 酒红 M 2, 26006 黑色 L 1 | 再来一件 | 打九折" */
export function readTalk(line: string): Talk {
  const [screen = '', cart = '', ...sentences] = line.split('|').map((part) => part.trim())
  if (screen !== NEW_PRODUCT && !isTalkScreen(screen))
    throw new Error(`No screen ${screen}: ${[...Object.keys(SCREENS), NEW_PRODUCT].join(', ')}`)
  return { screen, cart: cart.split(/\s*,\s*/).filter(Boolean), sentences }
}

function isTalkScreen(name: string): name is TalkScreen {
  return Object.hasOwn(SCREENS, name)
}

export interface TalkOutcome {
  /** What the screen answered to each sentence; questions and refusals begin with "?". */
  readonly answers: readonly string[]
  /** Of the question that is left open. */
  readonly choices: readonly string[]
  /** "26005 酒红M×2 ¥180", then what the document says beside its goods. */
  readonly result: readonly string[]
}

export interface TalkShop {
  readonly hold: (talk: Talk) => Promise<TalkOutcome>
  readonly close: () => Promise<void>
}

/** The demo shop with a device of its owner, who works in the first of the two shops. It sells the goods with these codes. */
export async function openTalkShop(now: number, sold?: RegExp): Promise<TalkShop> {
  const server = await openTestDatabase()
  const pictures = await mkdtemp(join(tmpdir(), 'corvane-'))
  const { tenantId } = await createDemoShop(server.database, pictures, now)
  if (sold)
    await server.database.query(
      'update products set is_deleted = true where tenant_id = $1 and code !~ $2',
      [tenantId, sold.source],
    )
  // One supplier asks less for two colours and sizes, and another sells the same goods.
  await server.database.query(
    `update purchase_order_details set unit_price = unit_price - 3 where bill_no = 'PO-260627-001927'`,
  )
  await server.database.query(
    `update purchase_orders set supplier_id = (select id from suppliers where name = '恒丰服装')
     where bill_no = 'PO-260516-000772'`,
  )
  // Ten of these shirts are a 打.
  await server.database.query(
    `insert into product_unit_conversions
     select (jsonb_populate_record(pack, jsonb_build_object('id', gen_random_uuid(), 'pack_unit_name', '打',
       'product_business_id', (select business_id from products where code like '26202%')))).*
     from product_unit_conversions pack limit 1`,
  )
  const idOf = async (table: 'users' | 'shops', name: string) => {
    const rows = await server.database.query<{ readonly id: string }>(
      `select id from ${table} where tenant_id = $1 and name = $2`,
      [tenantId, name],
    )
    return rows[0]?.id ?? ''
  }
  const [shopId, userId] = [await idOf('shops', '总店'), await idOf('users', '林老板')]
  const device = await openDevice(server, { tenantId, shopId, userId }, { userId })
  const { database } = device
  setUpProjections(database, { log: { info() {}, warn() {}, error() {} } })
  await device.sync()
  setDatabaseInstance(database)
  connectCarts()
  mobileContainer.register('DATABASE', () => database)
  mobileContainer.register('PARTNER_QUOTE_REPOSITORY', () => createPartnerQuoteRepository(database))
  packUnit.enter(shopId)
  packUnit.keep(shopId, { value: { enabled: true }, isPending: false })
  useCartStore.getState().setShopContext(shopId, tenantId)
  useAttributeStore.getState().initialize(database, tenantId)
  const suppliers = await recordsOf(database, 'suppliers').query().fetch()
  const supplier = suppliers.find(({ name }) => name === USUAL_SUPPLIER)
  if (!supplier) throw new Error('The demo shop has no supplier')

  const ask = askRulesOf((text, listed) =>
    findShopWords(server.database, { tenantId, shopId }, text, { seesCosts: true, listed }),
  )
  const owner = { permissions: ['*'], labels: DEFAULT_SPEC_AXIS_LABELS }
  const screen = {
    database,
    tenantId,
    shopId,
    canEdit: true,
    checkPermission: () => true,
    onCreateAttributes: (wanted) => prepareAttributes(owner, wanted),
    onOpenSelection() {},
  } satisfies ListAgentScreen

  return {
    async hold({ screen: name, cart = [], sentences }) {
      beginAnew({ id: supplier.id, name: supplier.name })
      if (name === NEW_PRODUCT) {
        const categories = await recordsOf(database, 'product_categories').query().fetch()
        const screenId = 'salesDraft'
        const form = await openTestForm({ screenId, categories })
        const agent = openTestAgent({ screenId, getSnapshot: form.getSnapshot }, ask)
        return {
          ...(await converse(agent, sentences)),
          result: tellProduct(form.typed(), categories),
        }
      }
      const described = SCREENS[name]
      const { screenId, getSnapshot } = described
      const agent = openTestAgent({ screenId, getSnapshot: () => getSnapshot(screen) }, ask)
      for (const line of cart) {
        await confirmGoods(agent, await agent.carryOut([{ step: readLine(line, described) }]))
        if (agent.view().notice) throw new Error(`${line}: ${agent.view().notice?.message}`)
      }
      // Scanned goods were never spoken of.
      useScreenAgentConversationStore.getState().resetAllSessions()
      return { ...(await converse(agent, sentences)), result: tellDocument(name) }
    },
    async close() {
      useAttributeStore.getState().cleanup()
      useCartStore.getState().leaveShop()
      setDatabaseInstance(undefined)
      await server.close()
      await rm(pictures, { recursive: true })
    },
  }
}

const TALK_SCENES: readonly CartScene[] = [
  'sales',
  'purchase',
  'purchaseReturn',
  'salesExchangeReturn',
  'salesExchangeOut',
  'inventoryCheck',
  'inventoryTransfer',
]

function beginAnew(supplier: PickedSupplier): void {
  for (const scene of TALK_SCENES) {
    useCartStore.getState().clearScene(scene)
    useCartStore.getState().setForm(scene, undefined)
  }
  choosePurchaseSupplier(supplier)
  purchaseReturnForm.change({ selectedSupplier: supplier })
  useScreenAgentConversationStore.getState().resetAllSessions()
}

/** "26005 酒红 M 2 90"; in an exchange goods are given out, unless 退 stands before them. */
function readLine(line: string, { scenes, toolName, priceField }: ScreenOfTalk): ScreenAgentStep {
  const isReturned = line.startsWith('退')
  const [productCode = '', ...said] = line.replace(/^[退换]\s*/, '').split(/\s+/)
  const [axis1Value, axis2Value] = said.length > 2 ? said.splice(0, 2) : []
  const [quantity, price] = said.map(Number)
  const split = { matrixQuantities: [{ axis1Value, axis2Value, quantity }] }
  const args = {
    ...(scenes.length > 0 &&
      toolName === 'addExistingProduct' && {
        collectionRef: isReturned ? scenes[0] : scenes.at(-1),
      }),
    productCode,
    unit: '件',
    ...(axis1Value ? split : { quantity }),
    ...(axis1Value && toolName === 'addProduct' && { specMode: 'multi' }),
    ...(priceField && price !== undefined && { [priceField]: price }),
  }
  return { op: 'invoke', toolName, args }
}

async function converse(agent: TestAgent, sentences: readonly string[]) {
  const answers: string[] = []
  let choices: readonly string[] = []
  for (const said of sentences) {
    choices = await confirmGoods(agent, await hear(agent, said, choices))
    // As the screen does by itself, a moment later.
    await agent.screen.getSnapshot().handlers.quoteGoods?.()
    const { notice, flash, card } = agent.view()
    const asked = card ? `${card.title}（${choices.join('、')}）` : notice?.message
    answers.push(asked ? `? ${asked}` : (flash?.message ?? ''))
  }
  agent.session.close()
  return { answers, choices }
}

function hear(agent: TestAgent, said: string, choices: readonly string[]) {
  const tapped = choices[Number(/^>(\d+)$/.exec(said)?.[1]) - 1]
  if (tapped !== undefined) return agent.choose(tapped)
  return agent.view().card ? agent.reply(said) : agent.say(said)
}

/** Taps on the product that was found by its number, as long as there is no other. */
async function confirmGoods(
  agent: TestAgent,
  options: readonly string[],
): Promise<readonly string[]> {
  const [product, another] = options.filter((label) => label !== '新建商品')
  const isOfGoods = agent.view().card?.title === '请选择商品'
  if (!isOfGoods || !product || another) return options
  return confirmGoods(agent, await agent.choose(product))
}

function tellDocument(name: TalkScreen): readonly string[] {
  const { scenes } = SCREENS[name]
  const goods = scenes.flatMap((scene) => {
    const list = scenes.length > 1 ? (scene === 'salesExchangeReturn' ? '退 ' : '换 ') : ''
    return getCartSceneItems(scene).map((line) => list + tellLine(line))
  })
  return [...goods, ...tellForm(name)]
}

function tellLine(line: CartItem): string {
  const { productCode, scene, skuState, quantity } = line
  const isCounted = scene === 'inventoryCheck'
  const cells = isMatrixSkuState(skuState) ? allCells(skuState) : []
  // Of a stocktake, what was counted otherwise than it stands in the books.
  const told = cells.flatMap(({ colorName, sizeName, quantity: pieces, inventory = 0 }) => {
    const name = `${colorName}${sizeName}×${pieces}`
    if (isCounted) return pieces === inventory ? [] : [`${name}（账面${inventory}）`]
    return pieces === 0 ? [] : [name]
  })
  const [number = ''] = productCode.split('__')
  const hasPrice = !isCounted && scene !== 'inventoryTransfer'
  const amount = hasPrice ? [`¥${calculateSceneCartLineAmount(line)}`] : []
  return [number, ...(cells.length > 0 ? told : [`×${quantity}`]), ...amount].join(' ')
}

/** A stranger pays or gets all that is left between the goods, and others only what was said. */
function tellExchange(): readonly string[] {
  const form = exchangeForm.read()
  const { discountAmount, netAmount, actualCash } = readExchangeAmounts(form)
  const { selectedCustomer, paymentMethod, remark } = form
  const paid = getActualCashAmount(actualCash, netAmount)
  return [
    ...(selectedCustomer ? [`客户${selectedCustomer.name}`] : []),
    ...(selectedCustomer && paid > 0 ? [`收付${paid}`] : []),
    ...(discountAmount > 0 ? [`优惠${discountAmount}`] : []),
    ...(paymentMethod === 'wechat' ? [] : [paymentMethod]),
    ...(remark ? [`备注${remark}`] : []),
  ]
}

function tellProduct(
  { values, pricing }: ReturnType<Awaited<ReturnType<typeof openTestForm>>['typed']>,
  categories: readonly { readonly id: string; readonly name: string }[],
): readonly string[] {
  const said = (field: string, value: unknown) => (value ? [`${field}${value}`] : [])
  const cells = values.specMode === 'multi' ? allCells(pricing.matrix) : []
  const { code, costPrice, retailPrice, singleQuantity, categoryId, barcode, description } = values
  return [
    ...said('款号', code),
    ...cells.map(({ colorName, sizeName, quantity }) => `${colorName}${sizeName}×${quantity}`),
    ...said('库存', singleQuantity),
    ...said('进价', costPrice),
    ...said('售价', retailPrice),
    ...said('分类', categories.find(({ id }) => id === categoryId)?.name),
    ...said('条码', barcode),
    ...said('备注', description),
  ]
}

function tellForm(name: TalkScreen): readonly string[] {
  const said = (field: string, value: unknown) => (value ? [`${field}${value}`] : [])
  if (name === 'transfer') {
    const { targetShopId, remark } = inventoryTransferForm.read()
    return [...said('到', targetShopId && '分店'), ...said('备注', remark)]
  }
  if (name === 'exchange') return tellExchange()
  if (name === 'purchaseReturn') return said('备注', purchaseReturnForm.read().remark)
  if (name !== 'sale' && name !== 'purchase') return []
  const form = name === 'sale' ? salesCheckout.read() : purchaseCheckout.read()
  const supplier = 'selectedSupplier' in form ? form.selectedSupplier?.name : undefined
  const customer = 'selectedCustomer' in form ? form.selectedCustomer?.name : undefined
  const method = form.paymentMethod === 'wechat' ? undefined : form.paymentMethod
  return [
    ...said('客户', customer),
    ...said('供应商', supplier === USUAL_SUPPLIER ? undefined : supplier),
    ...said('优惠', form.discount),
    ...said('收付', form.paidAmount),
    ...said('', method),
    ...said('备注', form.remark),
  ]
}
