/** Goods made other than they are: their colours and sizes, how many of each, what they cost, how they are packed. */

import { DRAFT_REF } from '@corvane/shared/ai'
import { ASK_FOR_SPECS, askWhetherEach, cellsOf } from '../cells'
import { activeList, isExchange, isForm, type Page } from '../page'
import { hasEvery } from '../parts/every'
import type { GoodsPart, Group, Specs } from '../parts/parts'
import { denominationOf } from '../pieces'
import type { PriceRole } from '../words/vocabulary'
import { type Answer, ask, hasTool, invokeOnList } from './answer'
import type { ProductLine } from './lines'

/**
 * The target goes into the tool's arguments as it is. The line only helps to decide: without it
 * the goods are treated neither as having several specs nor as a new draft.
 */
export interface Target {
  /** How the tool finds it again. */
  readonly target: { readonly lineRef: string } | { readonly targetIdentity: string }
  /** Missing when the goods may be written in another way on the list, or stand there more than once. */
  readonly line: ProductLine | undefined
}

/**
 * The arguments of one configureProductLine step, apart from the target. Where a text stands in
 * place of a change, it is a question for the user.
 */
type Change = Readonly<Record<string, unknown>>

/** "T1003红色M改成十件", "第一行按盒卖"; on the form of a new product without naming it */
export function changeGoods(part: GoodsPart, target: Target, page: Page): readonly Answer[] {
  // Changes to the whole line come before those of its groups, and each becomes a step of its own
  // in this order.
  const changes = [
    ...changeWhole(part),
    ...part.groups.flatMap((group) => changeGroup(group, target, page)),
  ]
  // Half of it would change what the question is about.
  const questions = changes.filter((change) => typeof change === 'string')
  // One open question holds back all changes of the part, also those that were clear.
  return questions.length > 0
    ? questions.map(ask)
    : changes.flatMap((change) =>
        typeof change === 'string'
          ? []
          : [invokeOnList(page, 'configureProductLine', { ...target.target, ...change })],
      )
}

function changeWhole({ packs, countedBy, specMode }: GoodsPart): readonly Change[] {
  // The packs and the unit of counting both use the key packPlan. As separate changes both
  // survive; merged into one object, the later would overwrite the earlier.
  return [
    ...(specMode ? [{ targetMode: specMode }] : []),
    ...(packs ? [{ packPlan: { ...packs } }] : []),
    ...(countedBy ? [{ packPlan: { viewUnit: denominationOf(countedBy) } }] : []),
  ]
}

/** A text asks what is left unclear. */
function changeGroup(group: Group, target: Target, page: Page): readonly (Change | string)[] {
  const { specs, to, count, deed, figure, prices } = group
  // The order of these tests decides the meaning. Unclear specs, a new name and a number without a
  // unit return at once. Count and prices can both be planned, and only without them does a bare
  // "remove" or "add" act on the specs.
  if (hasEvery(group)) return [ASK_FOR_SPECS]
  if (to && to.colors.length + to.sizes.length > 0) return [renameValue(specs, to, page)]
  if (figure !== undefined) return [`${figure}件，还是${figure}元？`]
  const changes: (Change | string)[] = []
  if (count) changes.push(planQuantity(group, target, page))
  if (Object.keys(prices).length > 0) changes.push(...planPrices(group, page))
  if (changes.length > 0) return changes
  if (deed === 'remove') return [removeSpecs(specs, target)]
  // "26006换成黑色"
  if (deed !== 'add' && specs.length > 0) return ['请说改成几件']
  // Only goods that are added get here with specs. Without specs, count or price there is nothing
  // to change.
  return specs.length > 0 ? [addSpecs(specs, target)] : []
}

function planQuantity(group: Group, { line }: Target, page: Page): Change | string {
  const { specs, count, isEach, deed, isAdded } = group
  const { quantity = 0, unit = '' } = count ?? {}
  const cells = cellsOf(specs)
  const isOfForm = isForm(page)
  // Stock can be set on a form only if the screen offers something labelled "库存". Otherwise the
  // user is sent to the purchase document.
  if (isOfForm && !page.operables.some(({ label }) => label.includes('库存'))) {
    return '进货数量请在进货单上填'
  }
  // A form takes the stock as one total, so "three more" has nothing to be added to.
  if (isOfForm && (deed === 'more' || isAdded)) return '请直接说库存一共几件'
  // A bare count is unclear for a line with several specs, and so is one count for several cells.
  // "红色、黑色十件" asks, while "红色、黑色各十件" sets ten for both.
  const isUnclear = cells.length === 0 ? line?.specMode === 'multi' : cells.length > 1
  if (isUnclear && !isEach) return askWhetherEach(quantity)
  const counted = { unit: denominationOf(unit) }
  const plan =
    cells.length === 0
      ? { kind: isEach ? 'set_all' : 'set_single', quantity, ...counted }
      : {
          kind: deed === 'only' ? 'replace_cells' : 'patch_cells',
          cells: cells.map((cell) => ({ ...cell, quantity })),
          ...counted,
        }
  // The same plan goes by another key on a form. A new product is split only if colours or sizes
  // were named; spreading false or undefined adds nothing.
  return {
    ...(cells.length > 0 && splitIfNew(line)),
    [isOfForm ? 'openingStockPlan' : 'quantityPlan']: plan,
  }
}

/** New goods of one kind come in several from now on. */
function splitIfNew(line: ProductLine | undefined) {
  return line?.isNewProductDraft && line.specMode === 'single' && { targetMode: 'multi' }
}

function planPrices({ specs, prices }: Group, page: Page) {
  const cells = cellsOf(specs)
  return (['cost', 'price', 'retail', 'archive'] as const).flatMap(
    (named): readonly (Change | string)[] => {
      const price = prices[named]
      if (!price) return []
      // On a form a bare price could be what the shop pays or what it asks, so this goes back to
      // the user. roleOf relies on it.
      if (named === 'price' && isForm(page)) return ['请说进价还是售价']
      // The unit belongs to the plan and is taken out of the price. When cells are named, each
      // gets the same remaining price.
      const { unit, ...change } = price
      const role = { role: roleOf(named, page), ...(unit && { unit: denominationOf(unit) }) }
      const plan =
        cells.length === 0
          ? { scope: 'all', ...role, price: change }
          : { scope: 'cells', ...role, cells: cells.map((cell) => ({ ...cell, price: change })) }
      return [{ pricingPlan: [plan] }]
    },
  )
}

function roleOf(named: PriceRole, page: Page): string {
  if (named === 'archive') return 'archiveRetail'
  // For bought goods and on a form a retail price goes into the archive. Elsewhere it is the price
  // of this sale.
  if (named === 'retail') return isForm(page) || isBought(page) ? 'archiveRetail' : 'saleDeal'
  // Only a cost gets this far on a form: archive and retail have returned above, and planPrices
  // asks about a bare price.
  if (isForm(page)) return 'catalogCost'
  if (isBought(page)) return 'purchaseCost'
  return named === 'cost' ? 'catalogCost' : 'saleDeal'
}

export function isBought(page: Page): boolean {
  return hasTool(page, 'changeCostPrices') || activeList(page) === 'purchaseReturn'
}

/** What the catalogue has stays there: this document has none of it. */
function removeSpecs(specs: readonly Specs[], { line }: Target): Change {
  // A draft loses the colour or size itself. For other goods, or when the line isn't known, the
  // named cells are set to 0.
  if (line?.isNewProductDraft) return { axisChanges: nameValues(specs, 'remove') }
  const cells = cellsOf(specs).map((cell) => ({ ...cell, quantity: 0 }))
  return { quantityPlan: { kind: 'patch_cells', cells } }
}

function addSpecs(specs: readonly Specs[], { line }: Target): Change {
  return { ...splitIfNew(line), axisChanges: nameValues(specs, 'add') }
}

function nameValues(specs: readonly Specs[], op: 'add' | 'remove') {
  return valuesOf(specs).map((value) => ({ op, ...value }))
}

function valuesOf(specs: readonly Specs[]) {
  // The set drops repeats: "黑色S、黑色M" gives black once and both sizes, three values in all. Without
  // it one value would be added or removed twice.
  const namesOf = (list: 'colors' | 'sizes') => [...new Set(specs.flatMap((each) => each[list]))]
  return [
    ...namesOf('colors').map((valueName) => ({ axis: 'axis1', valueName })),
    ...namesOf('sizes').map((valueName) => ({ axis: 'axis2', valueName })),
  ]
}

function renameValue(specs: readonly Specs[], to: Specs, page: Page): Change | string {
  // Who swaps a size brings one back and takes another.
  if (isExchange(page)) return '请说退哪件，换哪件'
  const olds = valuesOf(specs)
  const names = valuesOf([to])
  // Exactly one old value and one new value of the same axis make a new name. "黑色换成白色" passes;
  // "黑色L换成M" has two old values and asks, and so does a sentence that names no old one.
  const [old, ...otherOlds] = olds
  const [name, ...otherNames] = names
  // "黑色L换成M" is no new name for L.
  const isOne = old && old.axis === name?.axis && otherOlds.length + otherNames.length === 0
  if (!isOne) return '请一个一个地改名'
  return {
    axisChanges: [{ op: 'rename', axis: old.axis, from: old.valueName, to: name.valueName }],
  }
}

/** The one product of a form. */
export function draftOf(page: Page): Target {
  // The line may be missing while the form lists no goods yet. The target still holds, because its
  // reference is fixed.
  const line = page.context.productLines?.find(({ lineRef }) => lineRef === DRAFT_REF)
  return { target: { lineRef: DRAFT_REF }, line }
}
