/** Fills a transfer with what the shop has of the goods. Nothing changes before the user has agreed to the quantities. */

import type { LineRange } from '@corvane/shared/ai'
import {
  allCells,
  isMatrixSkuState,
  isSkipSkuAttributeName,
  type SpecQuantityPlan,
} from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { groupBy } from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { findSkuOfCell } from '../../cart/pricing/skuLookup'
import { applyProductLineSpecCommandToCartItem, isAlreadySo } from '../../cart/spec/commands'
import type { CartItemInventorySource } from '../../cart/stock/stockFigures'
import {
  type CartLineCommit,
  getCartSceneItems,
  useCartStore,
} from '../../cart/ui/stores/cartStore'
import {
  type CommandExecution,
  type LocalDecision,
  type LocalDecisionOption,
  refuse,
  type ScreenAgentToolResult,
  type StockPlanSelection,
} from './results'
import { lineRefsOf, selectLines } from './scopedChanges'

/**
 * What the fill needs from outside. The permission is a function because it is asked twice in one
 * run, and the stock is a promise, so the cart can change while it is being read.
 */
export interface TransferStockPorts {
  /** The right may go while the question is open. */
  readonly maySeeStock: () => boolean
  /** Of the shop that sends the goods, by product, as it is now. */
  readonly readStock: (
    lines: readonly CartItem[],
  ) => Promise<ReadonlyMap<string, CartItemInventorySource>>
}

type Question = Pick<LocalDecision, 'title' | 'options'>
/**
 * Either a final result or a question whose options carry the selection for the next run. Each run
 * plans everything anew from that selection and the current stock; nothing else is kept between
 * runs.
 */
type StockAnswer = ScreenAgentToolResult | { readonly question: Question }

/**
 * Limits the products spelled out in the question, not the ones that are filled.
 */
const SHOWN_LINES = 8

/**
 * Runs up to several times for one transfer: once per open choice between rival lines, once to
 * show the quantities, and once more to commit them. The commit at the end is the only write to
 * the cart.
 */
export async function fillTransferQuantitiesFromStock(
  { maySeeStock, readStock }: TransferStockPorts,
  target: LineRange,
  execution?: CommandExecution<StockPlanSelection>,
): Promise<StockAnswer> {
  // Checked before the stock is read and again after, since permission or the right to commit can
  // be lost during the wait.
  const findObstacle = () => {
    if (!maySeeStock()) return refuse('inventory_permission_required')
    return execution?.canCommit() === false ? refuse('stale_snapshot') : undefined
  }
  const before = findObstacle()
  if (before) return before
  // Reads stock for the whole transfer, not just the target lines, because the target is resolved
  // after the wait.
  const stock = await readStock(getCartSceneItems('inventoryTransfer'))
  const since = findObstacle()
  if (since) return since

  // Fetched again after the wait, so that the plan and the expected lines of the commit come from
  // the present cart and not from the one the stock was read for.
  const lines = getCartSceneItems('inventoryTransfer')
  const selected = selectLines(lines, lineRefsOf(target))
  if (typeof selected === 'string') return refuse(selected)
  // On the first run there is no selection: no receivers are chosen and `agreed` is undefined, so
  // no plan can match it and the user is asked.
  const { receivers = [], agreed } = execution?.selection ?? {}
  const fillings = planLines(selected, stock, receivers)
  if ('rivals' in fillings) return { question: askForReceiver(fillings.rivals, lines, receivers) }
  // Lines whose quantities already match have a plan but no candidate, and drop out here.
  const changes = fillings.filter(({ candidate }) => candidate)
  if (changes.length === 0) {
    // With nothing to change, one line that has a plan is enough for success; if no line has any,
    // there was no usable stock.
    const isFilled = fillings.some(({ quantityPlan }) => quantityPlan)
    return isFilled
      ? { ok: true, flashLabel: '调拨数量已与库存一致' }
      : refuse('transfer_stock_unknown')
  }
  // Serves as a fingerprint of what the user saw. A line without a plan is written as null, so it
  // also counts when its stock becomes known later. If the user agreed to 5 and the stock is now
  // 4, the strings differ and the question is put again with the new figure.
  const plan = JSON.stringify(fillings.map(({ line, quantityPlan }) => [line.id, quantityPlan]))
  if (plan !== agreed) return { question: askToAgree(fillings, { receivers, agreed: plan }) }
  const commits = changes.flatMap(({ line, candidate }): CartLineCommit[] =>
    candidate ? [{ scene: line.scene, itemId: line.id, expected: line, candidate }] : [],
  )
  // All changes go to the store in one call, each with the line it was planned from. A false
  // answer is reported as a stale snapshot.
  return useCartStore.getState().commitLines(commits) ? { ok: true } : refuse('stale_snapshot')
}

/** What the shop has of the SKUs of a line. One that is unknown is missing, which isn't the same as none. */
export function readLineStock(
  { skuState, skuBusinessId }: CartItem,
  { skus, inventoryMap }: CartItemInventorySource,
): readonly SkuStock[] {
  // Gives a list of one or none, so that unknown SKUs vanish in `flatMap`. A quantity of 0 is
  // kept, as it is a figure to be filled in.
  const stockOf = (skuRef = '', axis1Value = '', axis2Value = ''): readonly SkuStock[] => {
    const quantity = inventoryMap.get(skuRef)
    return quantity === undefined ? [] : [{ skuRef, axis1Value, axis2Value, quantity }]
  }
  // A line without a matrix has one SKU and leaves both axis values blank.
  if (!isMatrixSkuState(skuState)) return stockOf(skuBusinessId)
  return allCells(skuState).flatMap((cell) =>
    stockOf(findSkuOfCell(skus, cell)?.businessId, cell.colorName, cell.sizeName),
  )
}

/**
 * One SKU of a line with its stock, which may be negative. For a matrix the axis values name the
 * cell to be patched.
 */
interface SkuStock {
  readonly skuRef: string
  readonly axis1Value: string
  readonly axis2Value: string
  readonly quantity: number
}

/**
 * Three outcomes are told apart by what is present: plan and candidate mean a change, a plan alone
 * means the line already matches, and neither means the line is left alone.
 */
interface Filling {
  readonly line: CartItem
  readonly quantityPlan?: SpecQuantityPlan | undefined
  /** Missing when the line stays as it is. */
  readonly candidate?: CartItem | undefined
  /** Goods that can't be there: their quantity is left alone. */
  readonly negative: readonly string[]
}

/** Lines that could take the same stock are rivals until one of them is chosen. */
function planLines(
  selected: readonly CartItem[],
  stock: ReadonlyMap<string, CartItemInventorySource>,
  receivers: readonly string[],
): readonly Filling[] | { readonly rivals: readonly CartItem[] } {
  // One entry for each pair of line and known SKU. Lines whose product has no stock source add
  // nothing and later come out without a plan.
  const holdings = selected.flatMap((line) => {
    const source = stock.get(line.productBusinessId)
    return source ? readLineStock(line, source).map((sku) => ({ line, sku })) : []
  })
  const holders = groupBy(holdings, ({ sku }) => sku.skuRef)
  // A SKU held by one line goes to that line. With several holders it goes to the first chosen
  // receiver among them, or to nobody yet. If A and B both hold a SKU with 5 in stock and B was
  // chosen, B gets 5 and A gets 0.
  const receiverOf = ({ skuRef }: SkuStock) => {
    const [lineRef, ...others] = holders.get(skuRef)?.map(({ line }) => line.id) ?? []
    return others.length === 0
      ? lineRef
      : receivers.find((chosen) => chosen === lineRef || others.includes(chosen))
  }
  // Rivals are put to the user one group at a time. Picking a line also settles every other SKU it
  // shares, because receivers are line ids and not pairs of line and SKU.
  const unsettled = holdings.find(({ sku }) => !receiverOf(sku))
  if (unsettled) {
    return { rivals: holders.get(unsettled.sku.skuRef)?.map(({ line }) => line) ?? [] }
  }
  return selected.map((line) => {
    const own = holdings.filter((holding) => holding.line === line)
    // What another line takes can't go twice.
    const stockOf = (sku: SkuStock) => (receiverOf(sku) === line.id ? sku : { ...sku, quantity: 0 })
    return planLine(
      line,
      own.map(({ sku }) => stockOf(sku)),
    )
  })
}

function planLine(line: CartItem, stock: readonly SkuStock[]): Filling {
  // A line that isn't the receiver has had its figure set to 0 by now, so negative stock is
  // reported for the receiver alone.
  const negative = stock
    .filter(({ quantity }) => quantity < 0)
    .map(({ axis1Value, axis2Value }) =>
      [nameOf({ line }), axis1Value, axis2Value]
        .filter((name) => name && !isSkipSkuAttributeName(name))
        .join('/'),
    )
  const filled = stock.filter(({ quantity }) => quantity >= 0)
  const [first] = filled
  // Nothing known, or nothing but negative figures: without a plan the line keeps its quantity.
  if (!first) return { line, negative }
  const isMatrix = isMatrixSkuState(line.skuState)
  // A matrix is patched with the known, non-negative cells alone. With red at 3, blue at -1 and
  // green unknown, the patch holds just red.
  const quantityPlan: SpecQuantityPlan = isMatrix
    ? { kind: 'patch_cells', cells: filled.map(({ skuRef: _sku, ...cell }) => cell) }
    : { kind: 'set_single', quantity: first.quantity }
  return fill(line, quantityPlan, negative)
}

function fill(
  line: CartItem,
  quantityPlan: SpecQuantityPlan,
  negative: readonly string[],
): Filling {
  // The command writes its result into the item it is given, so it works on a copy. The original
  // must stay as it was, because the commit passes it as the expected line.
  const candidate = { ...line }
  const result = applyProductLineSpecCommandToCartItem(candidate, { quantityPlan })
  if (result.ok) return { line, quantityPlan, candidate, negative }
  return isAlreadySo(result.error) ? { line, quantityPlan, negative } : { line, negative }
}

/**
 * Each option adds its line to the receivers chosen so far, so earlier answers survive the next
 * run. Row numbers count through the whole transfer: rivals at indexes 0 and 3 read as rows 1 and
 * 4.
 */
function askForReceiver(
  rivals: readonly CartItem[],
  lines: readonly CartItem[],
  receivers: readonly string[],
): Question {
  return {
    title: '同一商品有多行，由哪一行调出库存？其余行填 0',
    options: rivals.map((line) => ({
      id: line.id,
      label: formatIdentifierCodeForDisplay(line.productCode),
      subtitle: `第 ${lines.indexOf(line) + 1} 行`,
      resolvedParams: {},
      continuation: { kind: 'stockPlan', selection: { receivers: [...receivers, line.id] } },
    })),
  }
}

/** The figures stand in the subtitle, which never leaves the device. */
function askToAgree(fillings: readonly Filling[], selection: StockPlanSelection): Question {
  const filled = fillings.filter(({ quantityPlan }) => quantityPlan)
  // A line that already matches has no candidate and shows its own quantity.
  const totals = filled.map(({ line, candidate = line }) => {
    const code = formatIdentifierCodeForDisplay(line.productCode)
    return `${code} ${candidate.quantity} 件`
  })
  // With 10 products the first 8 are listed, followed by the full count of 10.
  const more = totals.length > SHOWN_LINES ? ` 等 ${totals.length} 款` : ''
  const negative = fillings.flatMap((filling) => filling.negative)
  const unknown = fillings.filter(
    (filling) => !filling.quantityPlan && filling.negative.length === 0,
  )
  const notes = [
    totals.slice(0, SHOWN_LINES).join('、') + more,
    negative.length > 0 && `库存为负，数量未改：${negative.join('、')}`,
    unknown.length > 0 && `库存未知，数量未改：${unknown.map(nameOf).join('、')}`,
  ]
  const option: LocalDecisionOption = {
    id: 'fill',
    label: `按库存填写 ${filled.length} 款商品`,
    subtitle: notes.filter(Boolean).join('；'),
    resolvedParams: {},
    continuation: { kind: 'stockPlan', selection },
  }
  return { title: '确认调拨数量', options: [option] }
}

function nameOf({ line }: Pick<Filling, 'line'>): string {
  return formatIdentifierCodeForDisplay(line.productCode)
}
