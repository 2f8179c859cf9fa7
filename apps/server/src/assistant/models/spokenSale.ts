/** "王霞 26011黑色M两件，微信", said at home: the same sentence as on an empty sale, and told without a screen. */

import {
  addSalesProductParamsSchema,
  resolveSalesCustomerParamsSchema,
  SALES_PAYMENT_METHODS,
  type SalesResolveToolInput,
  SCREEN_TARGETS,
  type ScreenAgentOperable,
  type ScreenAgentPageSnapshot,
  type ScreenAgentStep,
} from '@corvane/shared/ai'
import { PAYMENT_METHOD_LABELS } from '@corvane/shared/ledger'
import type { SaleWish } from '../model'
import { invoke, isDoubt } from '../reading/sentences/plan/screen'
import { planWords, readScreen } from '../reading/sentences/planSentence'

type Line = NonNullable<SalesResolveToolInput['lines']>[number]

function control(targetRef: string, type: ScreenAgentOperable['type'], ...names: string[]) {
  const [label = '', ...aliases] = names
  return { targetRef, type, label, aliases }
}

/** There is no screen at home: what is said is planned for this one. */
export const EMPTY_SALE: ScreenAgentPageSnapshot = {
  context: { productLines: [] },
  operables: [
    { ...control(SCREEN_TARGETS.remark, 'input', '备注'), value: '' },
    control('discount', 'input', '优惠', '抹零', '减免', '少收'),
    control('/paidAmount', 'input', '实收', '收', '收了', '付了', '先付', '定金'),
    ...SALES_PAYMENT_METHODS.map((method) =>
      control(`/paymentMethod/${method}`, 'button', PAYMENT_METHOD_LABELS[method]),
    ),
  ],
  toolNames: ['addSalesProduct', 'resolveSalesCustomer'],
}

export async function readSpokenSale({
  text,
  findWords,
}: SaleWish): Promise<SalesResolveToolInput> {
  const wish = { screenId: 'sales', snapshot: EMPTY_SALE, text, findWords } as const
  const answer = planWords(await readScreen(wish))
  if (isDoubt(answer)) return { lines: [], followUp: answer.question }
  const told = answer.map(tellStep)
  const lines = told.flatMap((each) => each?.lines ?? [])
  if (told.includes(undefined)) return { lines: [], followUp: `“${text}”没听懂，请换个说法` }
  return {
    lines: lines.map((line, index) => ({ ...line, itemId: `l${index + 1}` })),
    buyer: told.find((each) => each?.buyer)?.buyer,
    settlement: Object.assign({}, ...told.map((each) => each?.settlement)),
  }
}

/** What a sale would write on its empty screen, whoever read it. */
export function stepsOf({ lines, settlement }: SalesResolveToolInput): readonly ScreenAgentStep[] {
  const { discount, paidAmount } = settlement ?? {}
  return [
    ...(lines ?? []).map(({ keyword, quantity, unit, unitPrice }) =>
      invoke('addSalesProduct', { productCode: keyword, quantity, unit, salePrice: unitPrice }),
    ),
    ...Object.entries({ discount, paidAmount }).flatMap(([targetRef, value]) =>
      typeof value === 'number' ? ({ op: 'setValue', targetRef, value } as const) : [],
    ),
  ]
}

/** Nothing for what a sale can't be opened with. */
function tellStep(step: ScreenAgentStep): Omit<SalesResolveToolInput, 'followUp'> | undefined {
  if (step.op === 'tap') {
    const paymentMethod = SALES_PAYMENT_METHODS.find((method) =>
      step.targetRef.endsWith(`/${method}`),
    )
    return paymentMethod && { settlement: { paymentMethod } }
  }
  if (step.op === 'setValue') {
    const { targetRef, value } = step
    if (targetRef === SCREEN_TARGETS.remark) return { settlement: { remark: String(value) } }
    const field = targetRef === 'discount' ? 'discount' : 'paidAmount'
    return { settlement: { [field]: Number(value) } }
  }
  if (step.toolName === 'resolveSalesCustomer') {
    const { name, phone } = resolveSalesCustomerParamsSchema.parse(step.args)
    return { buyer: { keyword: name ?? phone } }
  }
  return step.toolName === 'addSalesProduct' ? { lines: tellGoods(step.args) } : undefined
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
