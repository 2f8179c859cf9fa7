/**
 * Whoever says in usual words what he means (some sizes of a style, one of them as a gift or for less, what is paid now
 * and what later) finds it on the screen, or is asked. Other talks are held by `TALKS=3000 npx vitest run meant.property`.
 */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import fc from 'fast-check'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTalkShop, type TalkShop } from './testTalks'

const { TALKS } = process.env

interface Trade {
  readonly who: string
  /** How many are taken of a size. */
  readonly counts: readonly number[]
  /** Of a piece, by style. */
  readonly prices: Readonly<Record<string, number>>
}
/**
 * What a customer pays for a piece, shared by sales and exchanges. The styles must be the same as
 * those in `COLORS`.
 */
const OF_CUSTOMERS = { 26005: 89, 26022: 239, 26033: 309, 26045: 199, 26103: 69 }
const TRADES = {
  sale: { who: '李丽', counts: [1, 2, 3], prices: OF_CUSTOMERS },
  purchase: {
    who: '恒丰服装',
    counts: [10, 20],
    prices: { 26005: 39, 26022: 113, 26033: 130, 26045: 99, 26103: 30 },
  },
  exchange: { who: '李霞', counts: [1, 2, 3], prices: OF_CUSTOMERS },
} satisfies Record<string, Trade>
type Screen = keyof typeof TRADES
/**
 * The first colour of a style has a part of its own: swaps use it, and so does a size for which no
 * colour was drawn.
 */
const COLORS: Readonly<Record<string, readonly string[]>> = {
  26005: ['鹅黄', '酒红'],
  26022: ['雾蓝', '粉色'],
  26033: ['黑色', '墨绿'],
  26045: ['白色', '酒红'],
  26103: ['白色', '豆绿'],
}
/**
 * Covers just the counts that occur in `TRADES` and in swaps; any other would be spoken as
 * "undefined".
 */
const NUMERALS: Readonly<Record<number, string>> = {
  1: '一',
  2: '两',
  3: '三',
  10: '十',
  20: '二十',
}

interface Talk {
  readonly clauses: readonly string[]
  readonly goods: readonly string[]
  readonly due: number
  readonly paid: number
  /** "付清了", and then other goods: these may be shown as paid, too. */
  readonly isOpen: boolean
}

function makeUp(screen: Screen, choose: fc.GeneratorValue, hasCommas: boolean): Talk {
  const { who, counts, prices }: Trade = TRADES[screen]
  // Each choice goes through the generator, so a given seed makes up the same talks again.
  const pick = <Value>(...values: readonly Value[]) =>
    values[choose(fc.nat, values.length - 1)] as Value
  const clauses: string[] = []
  const goods: string[] = []
  const styles = Object.keys(prices)
  let [due, paid] = [0, 0]

  /** "26022雾蓝M两件，L一件半价" */
  function sayGoods(verb: string): void {
    // Taken out of the list, so that no style is spoken of twice in a talk and its pieces can't
    // run together.
    const [style = ''] = styles.splice(choose(fc.nat, styles.length - 1), 1)
    const usual = prices[style] ?? 0
    const sizes = choose(fc.shuffledSubarray, ['M', 'L', 'XL'], { minLength: 1 })
    let before = ''
    for (const [at, size] of sizes.entries()) {
      // The colour before is offered twice, to make it likelier that sizes share one. For the
      // first size it is empty, and the first colour steps in.
      const color = pick(before, before, ...(COLORS[style] ?? [])) || (COLORS[style]?.[0] ?? '')
      const quantity = pick(...counts)
      // Behind others only a comma tells whether "半价" is of this one.
      const canBeLess = at === sizes.length - 1 && (at === 0 || hasCommas)
      const [how, price] = pick(
        ['', usual],
        ['', usual],
        pick(['是送的', 0], ['送的', 0]),
        canBeLess
          ? pick(['打八折', usual * 0.8], ['半价', usual / 2], [`算${usual - 3}一件`, usual - 3])
          : ['', usual],
      )
      const name = color === before ? size : color + size
      clauses.push(`${at === 0 ? verb + style : ''}${name}${NUMERALS[quantity]}件${how}`)
      goods.push(`${style}${color}${size}×${quantity}`)
      // In a sale, two of 26022 at 239 and one at half price make 478 + 119.5 = 597.5.
      due = safeAdd(due, price * quantity)
      before = color
    }
  }

  /** As many go out as come back. */
  function saySwap(): void {
    const [back = '', out = ''] = choose(fc.shuffledSubarray, styles, {
      minLength: 2,
      maxLength: 2,
    })
    styles.splice(0, styles.length, ...styles.filter((each) => each !== back && each !== out))
    const quantity = pick(1, 2)
    const [wrong, right] = [back, out].map((style) => `${style}${COLORS[style]?.[0]}L`)
    clauses.push(`退${wrong}${NUMERALS[quantity]}件`, `换${right}`)
    goods.push(`${right}×${quantity}`)
    // Falls below zero when the goods that come back cost more: 26033 for 26045 is 199 - 309 =
    // -110. No payment is spoken of then.
    due = quantity * ((prices[out] ?? 0) - (prices[back] ?? 0))
  }

  function pay(said: string, yuan: number): void {
    clauses.push(said)
    paid = safeAdd(paid, yuan)
  }

  if (screen === 'exchange') saySwap()
  else sayGoods('')
  // Of 597.5 due, 590 is said to settle it. The due amount is lowered to match, and the other 7.5
  // must show as a discount.
  const round = Math.floor(due / 10) * 10
  // Nobody asks for the last few yuan of more than that.
  if (due > 200 && due > round && pick(true, false)) {
    const [said, yuan] = pick([`付了${round}，付清了`, round], [`${round}付清了`, round])
    pay(said, yuan)
    due = round
  } else if (due > 60) {
    // More than 60 is due here, so paying 50 or 30, or owing 40, leaves both a paid and an open
    // part.
    const ways: readonly (readonly [string, number])[] = [
      ['付清了', due],
      ['微信付了', due],
      ['先付50', 50],
      ['付了30，剩下的欠着', 30],
      ['欠40', safeSubtract(due, 40)],
      ['记账', 0],
    ]
    pay(...pick(...ways))
  }
  // Settled before more goods may be added, since those raise what is due.
  const isPaid = paid > 0 && paid === due
  if (pick(true, false)) sayGoods(pick('再拿', '再来', '再加'))
  const left = safeSubtract(due, paid)
  // A second payment needs a first one and something still open; otherwise the talk ends here, as
  // it does half of the time anyway.
  if (paid === 0 || left <= 0 || pick(true, false))
    return { clauses: [who + clauses[0], ...clauses.slice(1)], goods, due, paid, isOpen: isPaid }
  pay(pick('剩下的付清了', `又付了${left}`, `${left}也付了`), left)
  return { clauses: [who + clauses[0], ...clauses.slice(1)], goods, due, paid, isOpen: false }
}

/** In one breath, or with pauses to look up. Nobody pays twice in one breath. */
function speak({ clauses }: Talk, choose: fc.GeneratorValue, hasCommas: boolean): string[] {
  const sentences: string[] = []
  for (const [at, clause] of clauses.entries()) {
    // The first clause has nothing to join, and the pattern finds a second payment by its opening
    // words, which always starts a sentence of its own.
    const isApart = at === 0 || /^(?:剩|又|\d+也)/.test(clause) || choose(fc.boolean)
    sentences.push(isApart ? clause : `${sentences.pop()}，${clause}`)
  }
  return hasCommas ? sentences : sentences.map((each) => each.replaceAll('，', ''))
}

let shop: TalkShop
beforeAll(async () => {
  shop = await openTalkShop(Date.parse('2026-07-18T15:30:00+08:00'))
})
afterAll(() => shop.close())

it.each(['sale', 'purchase', 'exchange'] as const)(
  'what was meant stands there: %s',
  async (screen) => {
    const faults: string[] = []
    const questions: string[] = []
    // A plain run holds the same 100 talks each time; with `TALKS` set, that many are drawn with
    // no fixed seed.
    const chances = fc.sample(fc.gen(), TALKS ? Number(TALKS) : { numRuns: 100, seed: 7 })
    for (const choose of chances) {
      const hasCommas = choose(fc.boolean)
      const talk = makeUp(screen, choose, hasCommas)
      const sentences = speak(talk, choose, hasCommas)
      const { answers, result } = await shop.hold({ screen, sentences })
      const told = `${screen} | | ${sentences.join(' | ')}\n# ${result.join('；')}`
      // A right result counts even if something was asked on the way. Otherwise a question is
      // tolerated, but a wrong result without one is a fault.
      if (isMeant(result, talk)) continue
      const asked = answers.find((answer) => answer.startsWith('?'))
      if (asked) questions.push(`${told}\n# ${asked}`)
      else faults.push(`${told}, and not ${talk.paid} of ${talk.due}`)
    }
    if (TALKS) console.log([...questions, `${questions.length} of ${TALKS} ask`].join('\n'))
    expect(faults.join('\n')).toBe('')
    // Asking must stay rare, or an agent that always asks would pass: of 100 talks, at most 9 may
    // end in a question.
    expect(questions.length).toBeLessThan(chances.length / 10)
  },
  1_800_000,
)

/** "退 26005 酒红L×1 ¥89；换 26022 雾蓝M×1 粉色L×2 ¥717；优惠8；收付100" */
function isMeant(result: readonly string[], { goods, due, paid, isOpen }: Talk): boolean {
  const told = result.join('；')
  const lines = result.filter((line) => line.includes('¥'))
  // Each cell gets its style back, as in "26022雾蓝M×1", to match `goods`. Lines that come back are
  // left out, as `goods` names only what is taken.
  const pieces = lines.flatMap((line) => {
    const [style = '', ...cells] = line.replace(/^换 /, '').split(' ')
    return style === '退' ? [] : cells.flatMap((cell) => (cell.includes('×') ? style + cell : []))
  })
  // Returns count against the rest. In the example above 717 - 89 = 628, and the discount of 8
  // then leaves 620.
  const sum = lines.reduce((before, line) => {
    const yuan = Number(/¥([\d.]+)/.exec(line)?.[1])
    return line.startsWith('退') ? before - yuan : before + yuan
  }, 0)
  const stands = sum - Number(/优惠([\d.]+)/.exec(told)?.[1] ?? 0)
  // "full" stands for whatever is due after the discount; no mention of a payment means 0.
  const received = told.includes('收付full') ? stands : Number(/收付([\d.]+)/.exec(told)?.[1] ?? 0)
  const isSame = (one: number, other: number) => Math.abs(one - other) < 0.02
  const isPaid = isSame(received, paid) || (isOpen && isSame(received, due))
  // The order of the pieces doesn't matter. `goods` is copied because sorting works in place.
  return pieces.sort().join() === [...goods].sort().join() && isSame(stands, due) && isPaid
}
