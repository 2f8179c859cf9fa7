/*
 * Runs whole sentences about a sale through readSpokenSale and checks the buyer, the lines, the
 * settlement and the question that come out. The word lookup is replaced by one that answers
 * NO_WORDS, so the results rest on the sentence alone. A table covers buyers and lines, including
 * sentences that must give no line at all; a second test covers payment, discounts, remarks and
 * unclear counts.
 */
import { isSalesResolveToolInput } from '@corvane/shared/ai'
import { expect, it } from 'vitest'
import { NO_WORDS } from '../words/words'
import { readSpokenSale } from './spokenSale'

const read = (text: string) => readSpokenSale({ text, findWords: async () => NO_WORDS })

// A line is written as keyword, pieces and, where said, the price of one piece. Packs are worked
// out: "一打一百二" is 12 pieces at 120 / 12 = 10, and two boxes of ten at 80 a box are 20 pieces at 8.
// An empty `lines` expects an empty list, not a missing one.
it.each([
  ['王五 T1003 两件', { buyer: '王五', lines: [['T1003', 2]] }],
  ['王五T1003两件单价八十', { buyer: '王五', lines: [['T1003', 2, 80]] }],
  [
    '客户13800001111，2001两件，2002三件',
    {
      buyer: '13800001111',
      lines: [
        ['2001', 2],
        ['2002', 3],
      ],
    },
  ],
  ['给张姐 百褶裙三件', { buyer: '张姐', lines: [['百褶裙', 3]] }],
  ['百褶裙 红色两件', { buyer: undefined, lines: [['百褶裙', 2]] }],
  ['红色 2001 两件', { buyer: undefined, lines: [['2001', 2]] }],
  ['M码红色百褶裙一件', { buyer: undefined, lines: [['百褶裙', 1]] }],
  ['K305-2二十八码一条', { buyer: undefined, lines: [['K305-2', 1]] }],
  ['2001两件，不对，三件', { buyer: undefined, lines: [['2001', 3]] }],
  ['2001两件，备注写加急，不对，写急单', { buyer: undefined, lines: [] }],
  ['老王外套一件', { buyer: '老王', lines: [['外套', 1]] }],
  ['T一千零三两件', { buyer: undefined, lines: [] }],
  ['老王要两件2001，王姐要三件2002', { buyer: undefined, lines: [] }],
  ['老王赊两件2001', { buyer: '老王', lines: [['2001', 2]] }],
  ['老王和王姐各两件2001', { buyer: undefined, lines: [] }],
  ['老王欠着，2001两件', { buyer: '老王', lines: [['2001', 2]] }],
  ['款号2001，数量2', { buyer: undefined, lines: [['2001', 2]] }],
  ['2001x2', { buyer: undefined, lines: [['2001', 2]] }],
  ['两件2001', { buyer: undefined, lines: [['2001', 2]] }],
  ['给王姐来两件2001', { buyer: '王姐', lines: [['2001', 2]] }],
  [
    '2001来两件，再来一件2002',
    {
      buyer: undefined,
      lines: [
        ['2001', 2],
        ['2002', 1],
      ],
    },
  ],
  ['2001两件，2002两三件', { buyer: undefined, lines: [] }],
  ['王姐，2001两件，用微信', { buyer: '王姐', lines: [['2001', 2]] }],
  ['给张姐外套两件', { buyer: '张姐', lines: [['外套', 2]] }],
  ['卖两件2001给王姐', { buyer: '王姐', lines: [['2001', 2]] }],
  ['给王姐开单，2001一打一百二', { buyer: '王姐', lines: [['2001', 12, 10]] }],
  ['2001两盒，一盒十双，一盒八十', { buyer: undefined, lines: [['2001', 20, 8]] }],
  ['2001两打，一双十块', { buyer: undefined, lines: [['2001', 24, 10]] }],
  ['2001两件，挂机', { buyer: undefined, lines: [] }],
  ['再来2001两件', { buyer: undefined, lines: [['2001', 2]] }],
])('%s', async (text, { buyer, lines }) => {
  const sale = await read(text)
  // This holds for every row, so a sentence that gives no lines still has to make a valid tool
  // input.
  expect(isSalesResolveToolInput(sale)).toBe(true)
  expect(sale.buyer?.keyword).toBe(buyer)
  // Undefined entries are dropped because toEqual compares array lengths: a line without a price
  // has to come out as two entries, not three.
  expect(
    sale.lines?.map(({ keyword, quantity, unitPrice }) =>
      [keyword, quantity, unitPrice].filter((value) => value !== undefined),
    ),
  ).toEqual(lines)
})

it('reads how the sale is paid, and asks what the pieces are counted by', async () => {
  expect((await read('2001两件，支付宝，优惠十块，备注写加急')).settlement).toEqual({
    paymentMethod: 'alipay',
    discount: 10,
    remark: '加急',
  })
  // "先欠着" comes out as a paid amount of 0, with no payment method beside it.
  expect((await read('2001两件，总共便宜十块，先欠着')).settlement).toEqual({
    discount: 10,
    paidAmount: 0,
  })
  // Words for the whole sale change nothing here: the discount stays 10 on the settlement, there
  // is still one line, and no question comes up.
  for (const whole of ['整单', '全部', '一共']) {
    const { lines, settlement, followUp } = await read(`2001两件，${whole}优惠十块`)
    expect([lines?.length, settlement, followUp]).toEqual([1, { discount: 10 }, undefined])
  }
  // Two colors share one count, which could mean 2 of each or 2 in all, so the reader asks.
  expect((await read('2001红黑两件')).followUp).toBe('每个规格2件，还是合计2件？')
})
