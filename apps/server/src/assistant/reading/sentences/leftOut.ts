/** What is said is conserved: amounts, goods and ways are found again in what the steps make of the screen, and no price changes unsaid. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { correct } from './corrections'
import { LISTS, OF_OLD } from './plan/exchange'
import { amountOf, type Cell, cellsOf, countAll, findLines, isIn, isMeant } from './plan/lines'
import { LARGEST_NOTE } from './plan/received'
import { findControl, hasWord, type Screen, textOf } from './plan/screen'
import { dueAfter, foresee, type Stock } from './plan/written'
import type { Heard, Spoken } from './wishes'

/** The hundred of "26012白色M一件一百二，一件一百", and the trousers of "衬衫打九折，裤子也是" */
export function findLeftOut(steps: readonly ScreenAgentStep[], screen: Screen): readonly Heard[] {
  // "三件，不对，两件": what was wrong isn't looked for.
  const words = correct(
    screen.words.filter((word): word is Spoken => !/unknown|particle/.test(word.kind)),
  )
  const isSaid = (kinds: RegExp) => words.some(({ kind }) => kinds.test(kind))
  const stocks = foresee(steps, screen)
  const difference = dueAfter(steps, screen)
  const due = Math.abs(difference)
  // "一共一百五，再便宜五块": the total has the last word.
  const hasTotal = JSON.stringify(steps).includes('/total"')
  const held = steps.filter((step) => !hasTotal || !JSON.stringify(step).includes('/discount"'))
  const fields = held.flatMap((step) => ('value' in step ? step : []))
  const written = JSON.stringify(held)
  // "26011五件，其中两件L，26012一件"
  const byGoods = groupBy(stocks, ({ goods }) => goods).values()
  // "黑色S四件M四件一共600，灰色S三件80"
  const byPrice = groupBy(stocks, ({ goods, unitPrice }) => `${goods.number} ${unitPrice}`).values()
  // "付了100，再加双袜子，微信", "欠40，再加双袜子": of what was there by then.
  const later = stocks.map((_, at) => amountOf(stocks.slice(at)))
  const figures = [
    amountOf(stocks) - due,
    ...(written.match(/(?<=[:"])-?\d+(?:\.\d+)?(?=[,"}])/g) ?? []).map(Number),
    ...fields.flatMap(({ targetRef, value }) => {
      const before = Number(findControl(screen, targetRef)?.value)
      const others = later.flatMap((more) => [Number(value) - more, due - more - Number(value)])
      return [Number(value) - due, Number(value) - before, ...others.filter((each) => each > 0)]
    }),
    ...[stocks, ...stocks.map((one) => [one]), ...byGoods, ...byPrice].flatMap((some) => {
      const before = some.map((one) => one.before)
      const [count, amount] = [countAll(some), amountOf(some)]
      return [count, count - countAll(before), amount, amount - amountOf(before)]
    }),
  ]
  // Boxes may be written in pieces.
  const ratios = stocks.flatMap(({ goods: { packRatio = 1 } }) => [packRatio, 1 / packRatio])
  const known = [1, ...ratios].flatMap((ratio) => figures.map((each) => Math.abs(each * ratio)))
  const isKnown = (said: number) => known.some((each) => Math.abs(each - Math.abs(said)) < 0.02)
  const counted = countAll(words.filter((word) => word.kind === 'count'))
  // Who gives two hundred for 180 gets his change.
  const isPaid = fields.some((field) => field.value === due && /paidAmount$/.test(field.targetRef))
  const isSettled = isPaid || written.includes('/payInFull')
  // The hundred of "付了100，余款微信" and "先付了100，现在付清" are a part.
  const isPart = hasWord(screen, 'rest') || /[付结]清|[都全]部?付|[总一]共/.test(textOf(screen))
  // "付了100，又付了100"
  const amounts = words.filter((word) => word.kind === 'yuan' || word.kind === 'number')
  const sum = amounts.reduce((before, { value }) => safeAdd(before, Math.max(0, value)), 0)
  const isSum = fields.some(({ value }) => value === sum)
  const isChange = (yuan: number) => yuan < 0 || (yuan > due ? yuan < due + LARGEST_NOTE : isPart)
  const isPaidBack = difference < 0 && /payInFull|paidAmount|difference/.test(written)
  const touched = stocks.filter((one) => one.written[0])
  // "T恤八折，手提包不打" and "包不要了，只要T恤" name what stays, too, and "包不要了，退钱给她" what came back.
  const isKept = words.some(({ text }) => /^[只就光]/.test(text))
  const back = stocks.filter((one) => one.collectionRef === LISTS.back)
  const named = [...touched, ...back]
  // "裙子的钱退了", where a shirt came back, too
  const isOfSome = (word: Spoken<'goods'>) => back.some(({ goods }) => !isMeant(goods, word))
  const isNamed = (cell: Cell) => isKept || named.some((one) => isIn(one, cell))
  return words.filter((word, index) => {
    switch (word.kind) {
      case 'goods':
        return (
          !isKept && !(isOfSome(word) ? touched : named).some(({ goods }) => isMeant(goods, word))
        )
      case 'color':
        return !isNamed({ axis1Value: word.value })
      case 'size':
        return !word.values.some((axis2Value) => isNamed({ axis2Value }))
      case 'deed':
        // "一件退现金" is about the money.
        if (isPaidBack || word.deed !== 'back') return false
        return !touched.some((one) => one.collectionRef === LISTS.back)
      case 'count':
        // "八十一件" is a price, but "一件半价" is of one. "还有两双，一共九双" counts them twice.
        if (isSaid(/total|pieces/) || (word.quantity === 1 && !isSaid(/percent/))) return false
        // "35块一件"
        if (/yuan|number/.test(words[index - 1]?.kind ?? '')) return false
        return ![word.quantity, word.yuan ?? counted, counted].some(isKnown)
      case 'value':
        // Whoever planned it may have no place for "运费十五块".
        return word.value === word.text && !written.includes(word.text)
      case 'percent':
        return word.value !== 0 && !isKnown(word.value)
      case 'yuan':
      case 'number':
        return !isSum && !isKnown(word.value) && !(isSettled && isChange(word.value))
      default:
        return false
    }
  })
}

/** The black ones, where "再来一件灰色的，打八折" would lower them, too, and what came back, where "都打八折" wouldn't */
export function findUnnamed(stocks: readonly Stock[], screen: Screen): readonly Stock[] {
  const goods = screen.words.filter((word) => word.kind === 'goods' || word.kind === 'place')
  const lines = (goods[0] ? goods : [undefined]).flatMap((word) => findLines(screen, word))
  const colors = screen.words.flatMap((word) => (word.kind === 'color' ? word.value : []))
  const sizes = screen.words.flatMap((word) => (word.kind === 'size' ? word.values : []))
  const isSaid = (one: Stock) =>
    colors.length + sizes.length > 0 && cellsOf([{ colors, sizes }]).some((cell) => isIn(one, cell))
  // "灰的不要了，包便宜两块": of those goods alone of which a colour is named the others aren't.
  const isNamed = (one: Stock) =>
    isSaid(one) ||
    (lines.some(({ lineRef }) => lineRef === one.lineRef) &&
      !stocks.some((other) => other.goods === one.goods && isSaid(other)))
  const isAll = hasWord(screen, 'all')
  const there = stocks.filter((one) => one.quantity > 0 && one.before.quantity > 0)
  const isOld = (one: Stock) => one.collectionRef === LISTS.back && OF_OLD.test(textOf(screen))
  const changed = there.filter((one) => one.unitPrice !== one.before.unitPrice && !isOld(one))
  // "都打八折，衬衣不打"
  if (!lines[0] || !changed[0] || (isAll && goods[0])) return []
  if (!isAll) return changed.filter((one) => !isNamed(one))
  // What has no price yet gets no other.
  const prices = [0, ...changed.map(({ unitPrice }) => unitPrice)]
  return there.filter((one) => isNamed(one) && !prices.includes(one.unitPrice))
}
