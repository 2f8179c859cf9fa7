/** "王霞 26011黑色M两件，微信", said at home: planned and checked as on an empty sale, and told without a screen. */

import {
  type AssistantEvent,
  addSalesProductParamsSchema,
  buildScreenAgentRequestPayload,
  isSalesResolveToolInput,
  resolveSalesCustomerParamsSchema,
  SALES_PAYMENT_METHODS,
  type SalesResolveToolInput,
  SCREEN_TARGETS,
  type ScreenAgentOperable,
  type ScreenAgentStep,
} from '@corvane/shared/ai'
import { PAYMENT_METHOD_LABELS } from '@corvane/shared/ledger'
import { lineAmount, safeAdd, safeSubtract } from '@corvane/shared/money'
import {
  NOT_UNDERSTOOD,
  type PlanOptions,
  planScreenAction,
  type ScreenPlanner,
} from '../screenAgent/planner'

type Line = NonNullable<SalesResolveToolInput['lines']>[number]

function control(targetRef: string, type: ScreenAgentOperable['type'], ...names: string[]) {
  const [label = '', ...aliases] = names
  return { targetRef, type, label, aliases }
}

const EMPTY_SALE = buildScreenAgentRequestPayload('sales', {
  context: { productLines: [] },
  operables: [
    { ...control(SCREEN_TARGETS.remark, 'input', '备注'), value: '' },
    control('discount', 'input', '优惠', '抹零', '减免', '少收'),
    control('/total', 'input', '合计金额'),
    control('/paidAmount', 'input', '实收', '收', '收了', '付了', '先付', '定金'),
    ...SALES_PAYMENT_METHODS.map((method) =>
      control(`/paymentMethod/${method}`, 'button', PAYMENT_METHOD_LABELS[method]),
    ),
  ],
  toolNames: ['addSalesProduct', 'resolveSalesCustomer'],
})

export interface HeardSale {
  /** Nothing where something has to be asked first. */
  readonly sale?: SalesResolveToolInput
  /** The question, or what was left aside of the sentence. */
  readonly told: readonly AssistantEvent[]
}

export async function readSpokenSale(
  planner: ScreenPlanner,
  text: string,
  options: Omit<PlanOptions, 'showCard'>,
): Promise<HeardSale> {
  const questions: AssistantEvent[] = []
  const { steps, pending } = await planScreenAction(planner, EMPTY_SALE, text, {
    ...options,
    showCard: (card) => questions.push({ type: 'card', card }),
  })
  const texts = pending.map(({ question }) => ({ type: 'text', delta: question }) as const)
  const parts = steps.map(tellStep)
  const lines = parts.flatMap((each) => each.lines ?? [])
  const { total, ...settlement } = Object.assign({}, ...parts.map((each) => each.settlement))
  // What goods cost that got no price here, only the device knows.
  if (total !== undefined && lines.some(({ unitPrice }) => unitPrice === undefined)) {
    return { told: [{ type: 'text', delta: `${total}元是哪几样的？请说每样多少钱` }] }
  }
  const amounts = lines.map((line) => lineAmount(line.unitPrice ?? 0, line.quantity ?? 1))
  const sale = {
    lines: lines.map((line, index) => ({ ...line, itemId: `l${index + 1}` })),
    buyer: parts.find(({ buyer }) => buyer)?.buyer,
    settlement: {
      ...settlement,
      ...(total !== undefined && { discount: safeSubtract(safeAdd(...amounts), total) }),
    },
  }
  const isHeard = steps.length > 0 && isSalesResolveToolInput(sale)
  const [question = texts[0]] = questions
  if (isHeard && !questions[0]) return { sale, told: texts }
  return { told: [question ?? { type: 'text', delta: NOT_UNDERSTOOD }] }
}

/** The screen offers nothing that a sale can't be opened with. */
function tellStep(step: ScreenAgentStep): SalesResolveToolInput {
  if (step.op === 'tap') {
    const paymentMethod = SALES_PAYMENT_METHODS.find((method) =>
      step.targetRef.endsWith(`/${method}`),
    )
    return { settlement: { paymentMethod } }
  }
  if (step.op === 'setValue') {
    const { targetRef, value } = step
    if (targetRef === SCREEN_TARGETS.remark) return { settlement: { remark: String(value) } }
    return { settlement: { [targetRef.replace('/', '')]: Number(value) } }
  }
  if (step.toolName === 'resolveSalesCustomer') {
    const { name, phone } = resolveSalesCustomerParamsSchema.parse(step.args)
    return { buyer: { keyword: name ?? phone } }
  }
  return { lines: tellGoods(step.args) }
}

function tellGoods(args: unknown): Line[] {
  const { productCode, productName = '', unit, ...goods } = addSalesProductParamsSchema.parse(args)
  return (goods.matrixQuantities ?? [goods]).map((cell) => ({
    itemId: '-',
    keyword: productCode ?? productName,
    unit,
    quantity: cell.quantity ?? 1,
    unitPrice: cell.salePrice ?? goods.salePrice,
    ...('axis1Value' in cell && { color: cell.axis1Value }),
    ...('axis2Value' in cell && { size: cell.axis2Value }),
  }))
}
