/** All wishes of a sentence as steps, or the first doubt: what is unclear in one of them would spoil the others. */

import { SCREEN_TARGETS, type ScreenAgentStep } from '@corvane/shared/ai'
import { groupBy } from '@corvane/shared/records'
import { type GoodsWish, isCounted, pricesOf, type Wish } from '../wishes'
import { planChange } from './change'
import { configure, countCells } from './configure'
import { changeForm, stockEach } from './form'
import { planGoods } from './goods'
import { cellsOf, countAll } from './lines'
import { isPayment, isTotal, readPayments } from './payments'
import { setField } from './received'
import type { Answer, Screen } from './screen'
import { findControl, hasTool, invoke, isDoubt, planEach, setValue } from './screen'
import { joinWishes } from './together'
import { dueAfter, findConflict, foresee, REMOVAL, readArgs, setsPrice } from './written'

/** Each is compared with all others, and nobody names as many in one breath. */
const MOST_GOODS = 200

/**
 * The phases depend on their order. Wishes are joined first, then unclear ones end it with a
 * question, then goods and fields are planned, and payments come last, because readPayments asks
 * what the earlier wishes leave due. A doubt at any of these points is returned instead of steps.
 */
export function planWishes(said: readonly Wish[], screen: Screen): Answer {
  const changes = said.filter((wish) => wish.kind === 'change')
  const groups = said.flatMap((wish) => (wish.kind === 'goods' ? wish.groups : []))
  const cells = cellsOf([...changes, ...groups].flatMap(({ specs }) => specs))
  // Checked before joinWishes so that the comparing never starts on too much. Wishes and named
  // cells count together: 150 wishes with 50 cells pass, with 51 they don't.
  if (said.length + cells.length > MOST_GOODS) return { question: '一次说得太多了，请分几次说' }
  const all = joinWishes(said, screen)
  if (isDoubt(all)) return all
  // "便宜九块，算三百" says why it is lower.
  const howOf = (wish: Wish) =>
    wish.kind === 'change' && wish.change.kind === 'price' && wish.change.how
  const isReason = (wish: Wish, at: number) =>
    (howOf(wish) === 'delta' || ('targetRef' in wish && /\/discount$/.test(wish.targetRef))) &&
    all.slice(at).some((next) => howOf(next) === 'set')
  // With two or more lines on the screen nothing is dropped, not even a reduction that a set price
  // follows.
  const joined = screen.lines[1] ? all : all.filter((wish, at) => !isReason(wish, at))
  const added = joined.filter((wish) => wish.kind === 'goods')
  // "26011和26012两件", "三条裤子，26036白色28，26052杏色28两条": how many of each?
  const isMany = ({ sum, groups }: GoodsWish) => ((sum ?? groups.at(-1)?.count)?.quantity ?? 1) > 1
  const isApart = ({ of, sum }: GoodsWish) => sum && of?.kind === 'goods' && of.isApart && added[1]
  const many = added.filter(isMany)
  // "退26005酒红M，换26012白色L两件"
  const isClear = (wish: GoodsWish) =>
    isCounted(wish) || wish.deed === 'back' || pricesOf(wish)[0] !== undefined
  // Asks only if some goods have a count above one. Then one shared sum over goods named apart is
  // enough, or one article with no count and no price that isn't brought back.
  const isOpen = many[0] && (many.some(isApart) || !added.every(isClear))
  if (isOpen) return { question: '每样要几件？请都说上件数' }
  // "补40，再拿一双袜子": the forty are of those before.
  const taken = added.flatMap(({ deed, from }) => (deed === 'out' ? from : []))
  // With no goods going out, Math.min() is Infinity and nothing lies between. With goods at 5 and
  // 12, a difference said at 8 is asked about, one at 3 is not.
  const isBetween = (wish: Wish) =>
    'targetRef' in wish &&
    wish.targetRef.includes('/difference/') &&
    wish.from > Math.min(...taken) &&
    wish.from < Math.max(...taken)
  if (joined.some(isBetween)) return { question: '请说完商品再说差价' }
  // Payments and totals are left out here because readPayments turns them into steps itself.
  const inOrder = joined
    .filter((wish) => !isPayment(wish) && !isTotal(wish))
    .sort((a, b) => placeOf(a) - placeOf(b) || saidAt(a) - saidAt(b))
  const plan = (wishes: readonly Wish[]) =>
    planEach(wishes, (wish) => planWish(wish, added, screen))
  // The whole is planned once to bring up any doubt. The steps that are returned come from the
  // subsets planned below.
  const answer = plan(inOrder)
  if (isDoubt(answer)) return answer
  // Plans a subset afresh, and a doubt in it counts as no steps. keepFilled gets the whole answer,
  // since the goods that refill a line may lie outside the subset.
  const stepsOf = (isMeant: (wish: Wish) => boolean) => {
    const steps = plan(inOrder.filter(isMeant))
    return isDoubt(steps) ? [] : steps.map((step) => keepFilled(step, answer, screen))
  }
  // The end itself is excluded: for 10, a wish at 9 counts and one at 10 doesn't.
  const isBefore = (end: number) => (wish: Wish) => wish.from < end
  const dueBy = (end: number) => dueAfter(stepsOf(isBefore(end)), screen)
  const paid = readPayments(joined, dueBy, screen)
  if (isDoubt(paid)) return paid
  // "付清了，再来一件L": that one came later.
  const settled = joined.find((wish) => wish.kind === 'tap' && isPayment(wish))?.from ?? Infinity
  // The tap covers everything if it also took a step other than a tap, or if nothing was due when
  // it was said. Otherwise what was said after it is planned behind the payment, except the
  // partner.
  const isOfAll =
    settled === Infinity || paid.some(({ op }) => op !== 'tap') || dueBy(settled) === 0
  const isLater = ({ kind, from }: Wish) => !isOfAll && kind !== 'partner' && from > settled
  const planned = [...stepsOf((wish) => !isLater(wish)), ...paid, ...stepsOf(isLater)]
  // "少一件，只要两件" and "不调了，删掉" say the same twice.
  const told = planned.map((step) => JSON.stringify(step))
  // Equal steps are kept once, by their JSON text, so A, add, A, add becomes A, add, add. Adding
  // the same piece twice means two pieces, which is why those stay.
  const isNew = told.map((text, at) => text.includes('"add') || told.indexOf(text) === at)
  const steps = planned.filter((_, at) => isNew[at])
  // What was agreed for all ends when some goods are put back, or the only ones get another price.
  const isFullPrice = joined.some(
    (wish) => wish.kind === 'change' && wish.change.kind === 'restore',
  )
  const byGoods = [...groupBy(foresee(steps, screen), ({ goods }) => goods).values()]
  // One article that comes to zero pieces is enough, even if others remain.
  const isGone = byGoods.some((own) => countAll(own) === 0)
  const isEnded = isFullPrice || isGone || (!screen.lines[1] && steps.some(setsPrice))
  const off = findControl(screen, '/discount')
  // The zero goes in front, so a discount set by the sentence itself is written after it.
  const lowered = off && Number(off.value) > 0 && isEnded ? [setValue(off.targetRef, 0)] : []
  return findConflict(steps, screen) ?? [...lowered, ...steps]
}

/** "M不要了，拿件L的": a line that gets other pieces stays for them. */
function keepFilled(step: ScreenAgentStep, steps: readonly ScreenAgentStep[], screen: Screen) {
  // A removal is recognised by its text, which must also hold the reference of the line. If that
  // line has cells and another step adds to it, the removal becomes a plan with each held cell at
  // 0.
  const told = JSON.stringify(step)
  const line = screen.lines.find(({ lineRef }) => REMOVAL.test(told) && told.includes(lineRef))
  const added = steps.map(readArgs).filter(({ isAdded }) => isAdded)
  if (!line?.cells?.[0] || !added.some(({ lineRef }) => lineRef === line.lineRef)) return step
  const gone = line.cells.map((cell) => ({ ...cell, quantity: 0 }))
  return configure(line, { quantityPlan: countCells(gone) })
}

/** Figures wait for the unit that is shown, and what is paid for all goods. Whoever saves has said all. */
const ORDER: readonly Wish['kind'][] = ['partner', 'goods', 'tap', 'value']

function placeOf(wish: Wish): number {
  // Places run from 0 for the partner to 3 for values. The footer and the payment method get 4, so
  // they follow even the figures.
  const isLast = 'targetRef' in wish && /^footer|\/paymentMethod\//.test(wish.targetRef)
  return isLast ? ORDER.length : ORDER.indexOf(wish.kind === 'change' ? 'goods' : wish.kind)
}

/** "打九折，再来一个26014" is said of those that stand there. Goods come before a change of the same words. */
function saidAt({ kind, from }: Wish): number {
  // A change at 6 sorts as 6.5: after goods at 6, before goods at 7.
  return kind === 'change' ? from + 0.5 : from
}

/**
 * Runs several times for the same wish, as each subset is planned anew, so it must depend on its
 * arguments alone. The added goods are always the full list, not those of the subset.
 */
function planWish(wish: Wish, added: readonly GoodsWish[], screen: Screen): Answer {
  switch (wish.kind) {
    case 'goods':
      return planGoods(wish, screen)
    case 'change': {
      // "换成XL，再加一件M" is of what stands there.
      const before = added.filter(({ from }) => from < wish.from)
      return screen.isForm ? changeForm(wish, screen) : planChange(wish, before, screen)
    }
    case 'partner':
      return planPartner(wish, screen)
    case 'tap':
      return [{ op: 'tap', targetRef: wish.targetRef }]
    case 'value': {
      const { targetRef, value, isEach, isMore = false, from } = wish
      // Once colours or sizes are named, one stock figure could be for each or for all, so it is
      // taken only when each was said.
      if (targetRef === 'form/openingStock' && added.some(({ groups }) => groups.length > 0)) {
        const question = `每样库存${value}件？`
        return isEach ? stockEach(value) : { question, words: ['每样'], from }
      }
      if (!targetRef) return { question: `${value}元是哪几样的？请说每样多少钱` }
      return setField(targetRef, value, isMore, screen)
    }
  }
}

type PartnerWish = Extract<Wish, { readonly kind: 'partner' }>

function planPartner({ name, phone, alike = [], from }: PartnerWish, screen: Screen): Answer {
  // The end of the name within the sentence: from 4 with three characters gives 7. Without a name
  // it equals the start.
  const to = from + (name?.length ?? 0)
  if (alike[1]) return { question: '说的是哪一位？', words: alike, from, to }
  const shop = { role: 'target', identity: name }
  if (hasTool(screen, 'resolveTransferShop')) return [invoke('resolveTransferShop', shop)]
  if (screen.isForm) return []
  const tools = ['resolvePurchaseReturnSupplier', 'resolveSalesCustomer'] as const
  // The supplier of a return is tried before the customer. With neither tool the name goes into
  // the supplier field, and the phone is dropped.
  const tool = tools.find((each) => hasTool(screen, each))
  return [tool ? invoke(tool, { name, phone }) : setValue(SCREEN_TARGETS.supplierName, name ?? '')]
}
