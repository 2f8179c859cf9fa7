/**
 * Whatever is said of paying and owing, a sale has received what somebody reckons by hand, or the reader asks.
 * Other talks are held by `TALKS=3000 npx vitest run payments.property`, as many as it says.
 */

import fc from 'fast-check'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTalkShop, type TalkShop } from './testTalks'

const { TALKS } = process.env

interface Sale {
  readonly due: number
  readonly paid: number
  /** For goods of which nobody has said yet whether they are paid. */
  readonly open: number
  /** No amount was named: what comes later is shown as paid, too, until somebody speaks of it. */
  readonly isInFull: boolean
}

const EMPTY: Sale = { due: 0, paid: 0, open: 0, isInFull: true }

/** What has been paid after any of these phrases, in which N is an amount. Nobody says what comes to more than is due. */
type Reckoning = readonly [phrases: string, paid: (sale: Sale, amount: number) => number]

const SAYINGS: readonly Reckoning[] = [
  // Who owes goods and takes others pays for the others. Behind "付了50" it could be how that was paid.
  ['微信 微信付了 现金付了', ({ due, paid, open }) => paid + (open || due)],
  ['付清了 都付了', ({ due }) => due],
  ['付了N 先付N', ({ due, paid }, amount) => (amount === due ? due : paid + amount)],
  // Most of the sum could be what was agreed for all.
  ['收N N收了', ({ due, paid }, amount) => (amount < due / 2 ? paid + amount : Number.NaN)],
  // What the newest goods cost could be for them alone.
  ['一共付了N 实收改成N', ({ open }, amount) => (amount === open ? Number.NaN : amount)],
  ['欠着 先欠着 她先欠着 记账', ({ paid }) => paid],
  ['还欠N', ({ due }, amount) => due - amount],
]
const SAYINGS_OF_THE_REST: readonly Reckoning[] = [
  ['剩下的付了 剩下的微信 尾款付了 余款微信', ({ due }) => due],
  ['再付N N也付了', ({ paid }, amount) => paid + amount],
  ['剩下的欠着 剩下的欠着，下次给', ({ paid }) => paid],
]

interface Sentence {
  readonly text: string
  /** As it stands then. */
  readonly sale: Sale
}

/** All that somebody could say, as long as something is left to pay. */
function listSayings(sale: Sale): readonly Sentence[] {
  const { due, paid, open } = sale
  const amounts = [open || due - paid, due - paid, due, 50, due - 50]
  const reckonings = paid > 0 ? [...SAYINGS, ...SAYINGS_OF_THE_REST] : SAYINGS
  const sentences = reckonings.flatMap(([phrases, reckon]) =>
    phrases.split(' ').flatMap((phrase) =>
      amounts.map((amount) => {
        const sum = reckon(sale, amount)
        const isInFull = sum === due && !phrase.includes('N')
        return {
          text: phrase.replace('N', String(amount)),
          sale: { due, paid: sum, open: 0, isInFull },
        }
      }),
    ),
  )
  return sentences.filter((said) => paid < due && said.sale.paid >= paid && said.sale.paid <= due)
}

const GOODS = [
  { name: '26011黑色M一件', price: 89 },
  { name: '26021雾蓝27一件', price: 89 },
  { name: '26012白色M一件', price: 129 },
  { name: '26031粉色L一件', price: 159 },
  { name: '26045白色L一件', price: 199 },
]

const round = fc.record({
  kinds: fc.integer({ min: 1, max: 2 }),
  /** Which of all that could be said of money. */
  sayings: fc.array(fc.nat(), { maxLength: 2 }),
  /** The first of them stands in the same sentence as the goods. */
  isJoined: fc.boolean(),
  /** The second says that the first was wrong. */
  isCorrected: fc.boolean(),
})
const plans = fc.record({
  goods: fc.shuffledSubarray(GOODS, { minLength: 4 }),
  isNamedLast: fc.boolean(),
  rounds: fc.tuple(round, round),
})
type Plan = typeof plans extends fc.Arbitrary<infer Each> ? Each : never

/** Somebody takes goods, and then others, and each time something may be said of money. */
function tell({ goods, isNamedLast, rounds }: Plan): readonly Sentence[] {
  const talk: Sentence[] = []
  let sale = EMPTY
  for (const [index, { kinds, sayings, isJoined, isCorrected }] of rounds.entries()) {
    const taken = goods.slice(2 * index, 2 * index + kinds)
    const names = taken.map(({ name }) => name).join('，')
    const price = taken.reduce((sum, each) => sum + each.price, 0)
    const before = { ...sale, due: sale.due + price, open: sale.open + price }
    sale = before
    if (index > 0) talk.push({ text: `再拿${names}`, sale })
    else if (isNamedLast && sayings.length > 0)
      talk.push({ text: names, sale }, { text: '王霞的', sale })
    else talk.push({ text: `王霞拿${names}`, sale })

    for (const [at, choice] of sayings.entries()) {
      const isCorrection = isCorrected && at > 0 && before.paid === 0
      const possible = isCorrection
        ? listSayings(before).filter(({ text }) => text.startsWith('付了'))
        : listSayings(sale)
      const said = possible[choice % possible.length]
      if (!said) break
      sale = said.sale
      if (isJoined && at === 0) talk.push({ text: `${talk.pop()?.text}，${said.text}`, sale })
      else talk.push({ text: isCorrection ? `不对，${said.text}` : said.text, sale })
    }
  }
  return talk
}

let shop: TalkShop
beforeAll(async () => {
  shop = await openTalkShop(Date.parse('2026-07-18T15:30:00+08:00'))
})
afterAll(() => shop.close())

it('a sale has received what was paid for it', async () => {
  const talks = fc.sample(plans, TALKS ? Number(TALKS) : { numRuns: 100, seed: 5 }).map(tell)
  const faults: string[] = []
  const questions: string[] = []
  for (const talk of talks) {
    const { question, fault } = await judge(talk)
    if (fault) faults.push(fault)
    else if (question) questions.push(question)
  }
  if (TALKS) console.log([...questions, `${questions.length} of ${talks.length} ask`].join('\n'))
  expect(faults.join('\n')).toBe('')
  expect(questions.length).toBeLessThan(talks.length / 5)
}, 600_000)

/** Tells of the first sentence that goes wrong, or else of one that is answered with a question. */
async function judge(
  talk: readonly Sentence[],
): Promise<{ readonly fault?: string; readonly question?: string }> {
  const sentences = talk.map(({ text }) => text)
  const { answers, result } = await shop.hold({ screen: 'sale', sentences })
  const asked = answers.findIndex((answer) => /^\? (?!已经是这样了)/.test(answer))
  // What is said next would answer the question.
  if (asked >= 0 && asked < talk.length - 1) return judge(talk.slice(0, asked + 1))

  const { due, paid, isInFull } = talk.at(asked < 0 ? -1 : -2)?.sale ?? EMPTY
  const line = `sale | | ${sentences.join(' | ')}`
  const [received, sum] = readSale(result.join())
  if (sum === due && (received === paid || (isInFull && received === due)))
    return asked < 0 ? {} : { question: `${line}\n# ${answers[asked]}` }
  const { fault } = talk.length > 1 ? await judge(talk.slice(0, -1)) : {}
  return { fault: fault ?? `${line}\n# ${received} of ${sum} are paid, not ${paid} of ${due}` }
}

function readSale(result: string): readonly [received: number, due: number] {
  const add = (amounts: RegExp) =>
    [...result.matchAll(amounts)].reduce((sum, [, yuan]) => sum + Number(yuan), 0)
  const due = add(/¥([\d.]+)/g) - add(/优惠([\d.]+)/g)
  return [result.includes('收付full') ? due : add(/收付([\d.]+)/g), due]
}
