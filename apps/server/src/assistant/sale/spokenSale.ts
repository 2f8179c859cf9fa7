/** "王霞 26011黑色M两件，微信", said at home: planned and checked as on an empty sale, and told without a screen. */

import {
  type AssistantEvent,
  addSalesProductParamsSchema,
  buildScreenAgentRequestPayload,
  DISCOUNT_NAMES,
  isSalesResolveToolInput,
  paymentMethodNames,
  RECEIVED_NAMES,
  ROUNDING_NAMES,
  resolveSalesCustomerParamsSchema,
  type SalesResolveToolInput,
  SCREEN_TARGETS,
  type ScreenAgentOperable,
  type ScreenAgentStep,
} from '@corvane/shared/ai'
import { PAYMENT_METHOD_PICKER_VALUES, PAYMENT_METHODS } from '@corvane/shared/ledger'
import { rememberByText } from '@corvane/shared/recognition'
import { piecesIn } from '../reading/sentences/plan/prices'
import { dueAfter, foresee } from '../reading/sentences/plan/written'
import { readScreen } from '../reading/sentences/planSentence'
import { NO_WORDS } from '../reading/words/words'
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

/** Its controls are called as on the sales screen: what is said to both is read alike. */
const EMPTY_SALE = buildScreenAgentRequestPayload('sales', {
  context: { productLines: [] },
  operables: [
    { ...control(SCREEN_TARGETS.remark, 'input', '备注'), value: '' },
    control('settlement/discount', 'input', ...DISCOUNT_NAMES),
    control('settlement/total', 'input', '合计金额'),
    control('settlement/due', 'input', '应付金额'),
    control('settlement/paidAmount', 'input', ...RECEIVED_NAMES),
    control('settlement/roundOff', 'button', ...ROUNDING_NAMES),
    control('settlement/payInFull', 'button', '付清', '结清'),
    ...PAYMENT_METHOD_PICKER_VALUES.map((method) =>
      control(`settlement/paymentMethod/${method}`, 'button', ...paymentMethodNames(method)),
    ),
  ],
  toolNames: ['addSalesProduct', 'configureProductLine', 'resolveSalesCustomer'],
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
  { findWords: find = async () => NO_WORDS, ...options }: Omit<PlanOptions, 'showCard'>,
): Promise<HeardSale> {
  const questions: AssistantEvent[] = []
  // They are needed again for what the sale comes to.
  const findWords = rememberByText((spoken) => find(spoken))
  const { steps, pending } = await planScreenAction(planner, EMPTY_SALE, text, {
    ...options,
    findWords,
    showCard: (card) => questions.push({ type: 'card', card }),
  })
  const texts = pending.map(({ question }) => ({ type: 'text', delta: question }) as const)
  const [question = texts[0]] = questions
  const asked = { told: [question ?? ({ type: 'text', delta: NOT_UNDERSTOOD } as const)] }
  if (steps.length === 0) return asked
  const parts = steps.map(tellStep)
  const lines = parts.flatMap((each) => each.lines ?? [])
  const {
    payInFull,
    roundOff,
    paidAmount,
    // A sale whose method of payment was said opens as paid.
    paymentMethod = payInFull && PAYMENT_METHODS.WECHAT,
    ...settlement
  } = Object.assign({}, ...parts.map((each) => each.settlement))
  // Cards and transfers only the sales screen takes.
  const isPaidThere = paymentMethod === PAYMENT_METHODS.OTHER
  // "打九折" and "抹零" are told as what they come to.
  const screen = await readScreen({ ...EMPTY_SALE, text, findWords })
  const stocks = foresee(steps, screen)
  const sale = {
    lines: lines.map((line, index) => {
      const { goods, written = [], unitPrice = 0 } = stocks[index] ?? {}
      const price = unitPrice * piecesIn(line.unit ?? undefined, goods?.packRatio)
      const priced = written.includes('price') && { unitPrice: price }
      return { ...line, itemId: `l${index + 1}`, ...priced }
    }),
    buyer: parts.find(({ buyer }) => buyer)?.buyer,
    settlement: {
      ...settlement,
      ...(!isPaidThere && { paymentMethod, paidAmount }),
      ...(roundOff && { total: dueAfter(steps, screen) || undefined }),
    },
  }
  const told = isPaidThere ? [...texts, PAID_THERE] : texts
  return isSalesResolveToolInput(sale) ? { sale, told } : asked
}

const PAID_THERE = { type: 'text', delta: '怎么收钱，请在销售单上再说一次' } as const

/** What a step says of the sale, by the names of its fields. */
function tellStep(step: ScreenAgentStep): SalesResolveToolInput {
  if (step.op === 'tap') {
    const [, button = '', method = true] = step.targetRef.split('/')
    return { settlement: { [button]: method } }
  }
  if (step.op === 'setValue') {
    const { targetRef, value } = step
    if (targetRef === SCREEN_TARGETS.remark) return { settlement: { remark: String(value) } }
    return { settlement: { [targetRef.replace('settlement/', '')]: Number(value) } }
  }
  if (step.toolName === 'resolveSalesCustomer') {
    const { name, phone } = resolveSalesCustomerParamsSchema.parse(step.args)
    return { buyer: { keyword: name ?? phone } }
  }
  return step.toolName === 'addSalesProduct' ? { lines: tellGoods(step.args) } : {}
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
