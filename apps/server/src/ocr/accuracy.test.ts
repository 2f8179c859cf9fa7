/*
 * Photographs slips whose content is known, reads them with the server's own reader and compares.
 * Two things are measured: how much is read rightly, and that whatever is not comes with a mark or
 * a warning for the user. All cases share one reader, which is closed at the end.
 */
import { parsePurchaseOcrTable } from '@corvane/shared/recognition'
import { afterAll, expect, it } from 'vitest'
import { readPhoto } from './readPhoto'
import { createSlipReader } from './slipReader'
import { makeGoods, photographSlip, SLIP_HEADER } from './testSlip'
import { drawWholesalerSlips, judgeSlip } from './testWholesalers'

const LOOKS = [
  { print: 'plain', isRuled: true, tilt: 2 },
  { print: 'book', isRuled: false, tilt: -1 },
] as const
const LINES = 15

// A busy machine is slow, not wrong.
const reader = createSlipReader(300_000)
afterAll(() => reader.close())

it('reads nearly every number and code, and lets no wrong amount pass without a word', async () => {
  const right = { codes: 0, numbers: 0 }
  // The position of the look is also the seed of the goods, so each look gets its own list.
  for (const [seed, look] of LOOKS.entries()) {
    const goods = makeGoods(LINES, seed)
    const photo = await readPhoto(
      await photographSlip([SLIP_HEADER, ...goods], { ...look, letterHeight: 24 }),
    )
    const table = photo && (await reader.read(photo))
    if (typeof table !== 'object') throw new Error('No table was found')
    const { items, warnings } = parsePurchaseOcrTable(table)
    for (const [line, [code, name, , quantity, price, amount]] of goods.entries()) {
      // The header is row 0 of the photographed slip, so the first line of goods is row 1.
      const read = items.find(({ sourceRowIndex }) => sourceRowIndex === line + 1)
      const numbers = [read?.quantity, read?.unitPrice, read?.amount]
      right.codes += read?.productIdentifier === `${code}__${name}` ? 1 : 0
      right.numbers += [quantity, price, amount].filter(
        (written, at) => Number(written) === numbers[at],
      ).length
      // Only the product of quantity and price counts here: 10 at 58 must give 580.
      const isRight =
        read && read.quantity * (read.unitPrice ?? 0) === Number(quantity) * Number(price)
      // A line that is missing altogether has no issues to carry, so a warning for the whole table
      // must stand in for them.
      const isMarked = read ? read.issues.length > 0 : warnings.length > 0
      expect(isRight || isMarked, `line ${line} of slip ${seed}`).toBe(true)
    }
  }
  // Of 30 codes at least 29 must be right, and of 90 numbers at least 89.
  expect(right.codes / (LOOKS.length * LINES)).toBeGreaterThanOrEqual(0.95)
  expect(right.numbers / (LOOKS.length * LINES * 3)).toBeGreaterThanOrEqual(0.98)
})

it('reads or asks for all that stands on slips without sums', async () => {
  for (const slip of drawWholesalerSlips().filter(({ name }) => name.includes('without sums'))) {
    const [rows = []] = slip.pages
    const photo = await readPhoto(await photographSlip(rows, slip.look))
    const table = photo && (await reader.read(photo))
    if (typeof table !== 'object') throw new Error('No table was found')
    const judged = judgeSlip([table], slip)
    // Nothing may be wrong, but up to 40 percent may be left for the user to confirm.
    const wrong = judged.filter(({ judgement }) => judgement === 'wrong')
    expect(
      wrong.map(({ product }) => product),
      slip.name,
    ).toEqual([])
    const right = judged.filter(({ judgement }) => judgement === 'right').length
    expect(right / judged.length, slip.name).toBeGreaterThanOrEqual(0.6)
  }
})

it('buys nothing that went back, and asks for what was struck out', async () => {
  const goods = [
    ['款号', '名称', '数量', '单价', '金额'],
    ['K1008', '卫衣', '10', '58', '580'],
    ['W330', '长裤', '-4', '45', '-180'],
    ['T8806', '短袖', '6', '39.5', '237'],
  ]
  // Row 3, counted from the header as 0, is T8806. It stays in the list with an issue, while the
  // line with -4 pieces disappears.
  const photo = await readPhoto(await photographSlip(goods, { struckOut: 3 }))
  const table = photo && (await reader.read(photo))
  if (typeof table !== 'object') throw new Error('No table was found')
  const { items } = parsePurchaseOcrTable(table)
  expect(items.map((item) => [item.productFields[0]?.value, item.issues.length > 0])).toEqual([
    ['K1008', false],
    ['T8806', true],
  ])
})
