/** What a shop takes off for those who buy several pieces, or bring a coupon. */

import { isReturn, type Page } from '../page'
import { amountOf, countPieces } from '../plans/held'
import { isOneCell, linesOf } from '../plans/lines'
import { AMOUNT, END, FILLER, money, PERSON } from './amounts'
import { readDiscount } from './figures'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

const COUPON = '(?:优惠|代金|抵用)?券'

export const COUPONS: readonly WordReader<ScreenWord>[] = [
  // "刚才说减十块，不减了": nothing is taken off.
  money(`(?:刚才)?说?(?:[减让]|便宜|优惠)${AMOUNT}[，,](?=不(?:[减让]|便宜|优惠)了${END})`, {
    kind: 'settles',
    what: 'discount',
  }),
  money(`(?<=(?:[减让]|便宜|优惠)${AMOUNT}[，,])不(?:[减让]|便宜|优惠)了${END}`, {
    kind: 'yuan',
    value: 0,
  }),
  // "她有张二十块的券，扣掉", and "用了张二十的券"
  money(
    `(?:${PERSON}|有|用了?)*一?张(?=${AMOUNT}的?${COUPON}[，,]?[扣减抵用][掉上了]*${END})|用了?一?张?(?=${AMOUNT}的?${COUPON}${END})`,
    { kind: 'settles', what: 'discount' },
  ),
  money(`(?<=张?${AMOUNT})的?${COUPON}(?:[，,]?[扣减抵用][掉上了]*)?${END}`, FILLER),
]

/** Of the only goods there, all get cheaper by what is taken off some: "第二件半价", and "买二送一". */
export function readOffers(page: Page): readonly WordReader<ScreenWord>[] {
  const [, another] = linesOf(page)
  const held = countPieces(linesOf(page))
  const takeOff = (percent: number, pieces: number, said: string): ScreenWord | undefined => {
    const isCounted = held === 0 && new RegExp(`${COUNTS[pieces]}${UNIT}`).test(said)
    const isOfThese = !another && (held === pieces || isCounted)
    return isOfThese ? { kind: 'percent', value: percent / pieces } : undefined
  }
  return [
    readPattern(
      new RegExp(`第([二三四])${UNIT}(?:打?(.{1,3})折|半价)`),
      KNOWN - 1,
      ({ input, index, 1: place, 2: said }) => {
        const percent = said && said !== '对' ? readDiscount(said) : -50
        return percent === undefined
          ? undefined
          : takeOff(percent, readNumber(place) ?? 2, input.slice(0, index))
      },
    ),
    readPattern(
      new RegExp(`[买满]([一二两三])[件条个]?送一[件条个]?(?:[，,]?${PAID_PIECES})?`),
      KNOWN - 1,
      ({ input, index, 1: said }) =>
        takeOff(-100, (readNumber(said) ?? 0) + 1, input.slice(0, index)),
    ),
    readPattern(new RegExp(PAID_PIECES), KNOWN - 1, ({ input, index, 0: pieces, 1: said }) => {
      // "白的她只付一条的钱", beside yellow ones: of the white ones only
      const [ahead = ''] = /[^，,。]*$/.exec(input.slice(0, index)) ?? []
      const isOfSome = !new RegExp(`^(?:${NUMBER}${UNIT}|[她他您客人只就])*$`).test(ahead)
      if (isOfSome && !isOneCell(page)) return { kind: 'unclear' }
      // Who has paid for all gets back what one cost.
      if (pieces.includes('退') && !isReturn(page)) return { kind: 'unclear' }
      const free = held - (readNumber(said ?? '') ?? held)
      return (free > 0 ? takeOff(-100 * free, held, '') : undefined) ?? { kind: 'unclear' }
    }),
    // "再来一件雾蓝，两件打九折", beside one: both, and of others nobody knows which.
    readPattern(
      new RegExp(
        `(?<=[再又][^，,。]{0,3}(${NUMBER})${UNIT}[^，,。]*[，,])(${NUMBER})${UNIT}(?=打?[^，,。]{1,3}折${END})`,
      ),
      KNOWN - 2,
      ([, added, all]) =>
        held + (readNumber(added) ?? 0) === readNumber(all)
          ? { kind: 'all', isOfThese: true }
          : { kind: 'unclear' },
    ),
    // "满四百减三十"
    readPattern(new RegExp(`满(${NUMBER})(?:块|元)?(?=减)`), KNOWN - 1, ([, said]) =>
      (readNumber(said) ?? 0) <= amountOf(linesOf(page)) ? FILLER : undefined,
    ),
  ]
}

/** "只算两件的钱" */
const PAID_PIECES = `(?:只|就)?[算收按付给退](${NUMBER})${UNIT}的钱`
const COUNTS: Readonly<Record<number, string>> = { 2: '[两2]', 3: '[三3]', 4: '[四4]' }
