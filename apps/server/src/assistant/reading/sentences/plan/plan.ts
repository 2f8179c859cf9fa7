/** All wishes of a sentence as steps, or the first doubt: what is unclear in one of them would spoil the others. */

import { parseScreenAgentLineRef, SCREEN_TARGETS, type ScreenAgentStep } from '@corvane/shared/ai'
import { z } from 'zod'
import type { ShopWords } from '../../words/words'
import { isForm } from '../vocabulary'
import { type Change, type GoodsWish, isCounted, type PartnerWord, type Wish } from '../wishes'
import { planChange } from './change'
import { stockEach } from './form'
import { planGoods } from './goods'
import { type Cell, cellsOf, findLines, findNamed } from './lines'
import { ONE_PRICE } from './prices'
import { endDiscount, lowerAll, setField } from './received'
import { type Answer, type Doubt, hasTool, invoke, isDoubt, planEach, type Screen } from './screen'
import {
  completeGoods,
  countEvery,
  joinChanges,
  payInFull,
  priceEvery,
  pricesOf,
  totalTogether,
} from './together'

export function planWishes(said: readonly Wish[], screen: Screen): Answer {
  const joined = joinChanges(said, screen)
  const whole = isForm(screen.screenId) ? joined : completeGoods(joined, screen)
  const priced = priceEvery(totalTogether(countEvery(whole), screen), screen)
  if (isDoubt(priced)) return priced
  const wishes = payInFull(priced, screen)
  const added = wishes.filter((wish) => wish.kind === 'goods')
  // "26011两件26012": nobody says how many of the second. What stands there may only get a price.
  const counted = added.filter(isCounted)
  const isPriced = (wish: GoodsWish) =>
    pricesOf(wish).length > 0 && findLines(wish.of, screen.page, undefined).length > 0
  const open = added.filter((wish) => !isCounted(wish) && !isPriced(wish))
  // Who brings back a shirt in M and takes one in L may name the one that he takes.
  const countOf = ({ sum, groups }: GoodsWish) => (sum ?? groups.at(-1)?.count)?.quantity ?? 1
  // "26016粉色S退掉，换两件26041"
  const isOwn = ({ of, deed, from }: GoodsWish) => deed === 'out' && of && of.from >= from
  const isOneEach = counted.every((wish) => countOf(wish) === 1 || isOwn(wish))
  const isSure = isOneEach && /^sales/.test(screen.screenId)
  if (!isSure && counted.length > 0 && open.length > 0) {
    // "26002粉色29，26004豆绿28，两条" may be one of each.
    const words = open[0] === added.at(-1) ? ['一件'] : []
    return { question: '每样要几件？请都说上件数', words, from: screen.text.length }
  }
  // "三条裤子，26036白色28，26052杏色28两条": three of the first, or of all?
  const isSumOpen = added.some(
    ({ of, sum }) =>
      of && sum && sum.quantity > 1 && /[，,：:]/.test(screen.text.slice(of.from, of.to)),
  )
  if (isSumOpen && added.length > 1) return { question: '每样要几件？请都说上件数' }
  const isOfSeveral = (screen.page.context.productLines ?? []).length > 1
  const plan = (wish: Wish) => {
    const answer = planWish(wish, added, screen)
    const isTotal = isOfSeveral || isDoubt(answer)
    return (isTotal && lowerAll(wish, screen)) || answer
  }
  const inOrder = [...wishes].sort((a, b) => placeOf(a) - placeOf(b))
  // "少一件，只要两件" and "不调了，删掉" say the same twice.
  const told = inOrder.filter((wish) => isChange(wish, 'set', 'remove', 'restore'))
  const answers = told.map((wish) => JSON.stringify(plan(wish)))
  const isNew = (wish: Wish) => wish === (told[answers.indexOf(JSON.stringify(plan(wish)))] ?? wish)
  const steps = planEach(inOrder.filter(isNew), plan)
  if (isDoubt(steps)) return steps
  // What was agreed for all ends when some of them are put back, or cost what they did.
  const isEnded = wishes.some((wish) => isChange(wish, 'remove', 'less', 'set', 'restore'))
  return findConflict(steps, screen) ?? [...steps, ...(isEnded ? endDiscount(steps, screen) : [])]
}

function isChange(wish: Wish, ...kinds: readonly Change['kind'][]): boolean {
  return wish.kind === 'change' && kinds.includes(wish.change.kind)
}

/** Prices wait for the goods, figures for the unit that is shown, and what is paid for all of them. Whoever saves has said all. */
const ORDER: readonly Wish['kind'][] = ['partner', 'goods', 'change', 'tap', 'value', 'owed']

function placeOf(wish: Wish): number {
  const isLast = 'targetRef' in wish && /\/(?:paidAmount|payInFull)$|^footer/.test(wish.targetRef)
  return isLast ? ORDER.length : ORDER.indexOf(wish.kind)
}

function planWish(wish: Wish, added: readonly GoodsWish[], screen: Screen): Answer {
  switch (wish.kind) {
    case 'goods':
      return planGoods(wish, screen)
    case 'change': {
      const { change } = wish
      const isStock = isForm(screen.screenId) && change.kind === 'set' && change.isEach
      // "换成XL，再加一件M" is of what stands there.
      const before = added.filter(({ from }) => from < wish.from)
      return isStock ? stockEach(change.count.quantity) : planChange(wish, before, screen)
    }
    case 'partner':
      return planPartner(wish, screen)
    case 'owed':
      return []
    case 'tap':
      return [{ op: 'tap', targetRef: wish.targetRef }]
    case 'value': {
      const { targetRef, value, isEach, isMore = false, from } = wish
      if (targetRef === 'form/openingStock' && added.some(({ groups }) => groups.length > 0)) {
        const cells = added.flatMap(({ groups }) => cellsOf(groups.flatMap(({ specs }) => specs)))
        return isEach || cells.length === 1
          ? stockEach(value)
          : { question: `每样库存${value}件？`, words: ['每样'], from }
      }
      if (!targetRef) return { question: `${value}元是哪几样的？请说每样多少钱` }
      return setField(targetRef, value, isMore, screen)
    }
  }
}

function planPartner({ name, phone }: PartnerWord, screen: Screen): Answer {
  if (hasTool(screen, 'resolveTransferShop')) {
    return [invoke('resolveTransferShop', { role: 'target', identity: name })]
  }
  const tools = ['resolvePurchaseReturnSupplier', 'resolveSalesCustomer'] as const
  const tool = tools.find((each) => hasTool(screen, each))
  if (tool) return [invoke(tool, { name, phone })]
  const targetRef = SCREEN_TARGETS.supplierName
  const isNamed = name && screen.page.operables.some((each) => each.targetRef === targetRef)
  // Older devices, and suppliers known by their phone
  return [
    isNamed
      ? { op: 'setValue', targetRef, value: name }
      : { op: 'tap', targetRef: SCREEN_TARGETS.supplier },
  ]
}

/** What one part of a sentence would spoil for another: each is planned for the screen before all of them. */
function findConflict(steps: readonly ScreenAgentStep[], { shop }: Screen): Doubt | undefined {
  const settled = steps.flatMap((step) => {
    if (step.op !== 'invoke') {
      const isOfLine = parseScreenAgentLineRef(step.targetRef)
      return isOfLine ? [] : step.targetRef.replace(/(?<=paymentMethod).*/, '')
    }
    return step.toolName.startsWith('resolve') ? step.toolName : []
  })
  if (new Set(settled).size < settled.length) return { question: '客户和付款方式请各说一个' }
  const counted = steps.flatMap((step) => findCounted(step, shop))
  const twice = counted.find((one, index) =>
    counted.slice(index + 1).some((other) => isSame(one, other)),
  )
  if (twice?.isListed) return { question: '同一件商品改几处，请分几句说' }
  // "三双袜子，再送一双": a later price would hold for those before, too.
  const isPriced = /(?:sale|cost|unit)Price|pricing/.test(JSON.stringify(steps.slice(1)))
  return twice && isPriced ? ONE_PRICE : undefined
}

const cellSchema = z.object({ axis1Value: z.string(), axis2Value: z.string() }).partial()
const cellsSchema = z.array(cellSchema)
const countSchema = z.object({
  lineRef: z.string().optional(),
  productCode: z.string().optional(),
  pricingPlan: z.undefined().optional(),
  openingStockPlan: z.undefined().optional(),
  matrixQuantities: cellsSchema.optional(),
  quantityPlan: z.object({ cells: cellsSchema.optional() }).optional(),
})

/** Goods, or some colours and sizes of them: what isn't said may be any. */
interface Counted extends Cell {
  readonly goods: string
  readonly isListed: boolean
}

function isSame(one: Counted, other: Counted): boolean {
  return (['goods', 'axis1Value', 'axis2Value'] as const).every(
    (part) => (one[part] ?? other[part]) === (other[part] ?? one[part]),
  )
}

function findCounted(step: ScreenAgentStep, shop: ShopWords): readonly Counted[] {
  if (step.op !== 'invoke') {
    const lineRef = parseScreenAgentLineRef(step.targetRef)
    const isCount = /\/(?:delete|qty)$/.test(step.targetRef)
    return lineRef && isCount ? [{ goods: lineRef, isListed: true }] : []
  }
  const count = countSchema.safeParse(step.args).data
  if (!count) return []
  const { lineRef, productCode, matrixQuantities, quantityPlan } = count
  // "26128袜子三双，送一双袜子"
  const goods = lineRef ?? (findNamed(productCode, shop)?.number || productCode)
  const cells = quantityPlan?.cells ?? matrixQuantities ?? [{}]
  return goods ? cells.map((cell) => ({ goods, isListed: lineRef !== undefined, ...cell })) : []
}
