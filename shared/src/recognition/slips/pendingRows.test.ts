import { expect, it, test } from 'vitest'
import { parsePurchaseOcrTable } from './parseSlip'
import { buildPendingOcrRows, type PendingOcrRow } from './pendingRows'
import { resolveScaledSkuBreakdown } from './slipBreakdown'
import { isOcrAmountMismatch, resolveOcrRowDisplayAmount } from './slipRowChecks'
import {
  getPurchaseOcrProposedDisplayCode,
  incrementExcelColumnToken,
  nextNameDiscriminator,
} from './slipRowCode'
import { tableOf } from './testTable'

function rowsOf(...lines: readonly string[]): readonly PendingOcrRow[] {
  const slip = parsePurchaseOcrTable(tableOf('款号|颜色|尺码|数量|单价|金额', ...lines))
  let ids = 0
  return buildPendingOcrRows(slip, () => String(ids++))
}

it('makes one row of a product, with its colours and their prices', () => {
  const rows = rowsOf(
    'K100|红|S|2|50|100',
    'K100|红|M|3|50|150',
    'K100|蓝|S|1|55|55',
    'T1|||4|9|36',
  )
  expect(rows).toMatchObject([
    { productCode: 'K100', quantity: 6, unitPrice: 50, ticketAmount: 305, issues: [] },
    { productCode: 'T1', quantity: 4, skuBreakdown: [], colorName: '不分色' },
  ])
  const [shirt] = rows
  if (!shirt) throw new Error('No row')
  expect([resolveOcrRowDisplayAmount(shirt), isOcrAmountMismatch(shirt)]).toEqual([305, false])
  expect(isOcrAmountMismatch({ ...shirt, quantity: 7 })).toBe(true)
  const scaled = resolveScaledSkuBreakdown({ ...shirt, quantity: 4 })
  expect(scaled.reduce((sum, { quantity }) => sum + quantity, 0)).toBe(4)
})

it('keeps the goods that the slip splits by colour alone, or by size alone', () => {
  const rows = rowsOf('K1|红|均码|5|30|', 'K1|蓝||2|30|', 'K2|均色|M|3|20|', 'K3|均色|均码|4|10|')
  expect(
    rows.map(({ quantity, skuBreakdown }) => [
      quantity,
      ...skuBreakdown.map((line) => `${line.colorName}/${line.sizeName} ${line.quantity}`),
    ]),
  ).toEqual([[7, '红/不分码 5', '蓝/不分码 2'], [3, '不分色/M 3'], [4]])
})

it.each([
  [['K1|红|M||30|'], 5, ['红 5']],
  [['K1|红|M|?|30|', 'K1|蓝|M|3|30|'], 5, ['红 2', '蓝 3']],
  [['K1|红|M|2.5|30|', 'K1|蓝|M|2.5|30|'], 5, ['红 2', '蓝 3']],
  [['K1|红|M|?|30|', 'K1|蓝|M|4|30|'], 2, ['蓝 2']],
  [['K1|红|M||30|', 'K1|蓝|M|3|30|'], 5, ['蓝 5']],
])('%j with %i pieces in all: %j', (lines, quantity, expected) => {
  const [row] = rowsOf(...lines)
  const pieces = resolveScaledSkuBreakdown({ skuBreakdown: row?.skuBreakdown, quantity })
  expect(pieces.map((line) => `${line.colorName} ${line.quantity}`)).toEqual(expected)
})

it('asks which price counts when the slip gives two for the same goods', () => {
  expect(rowsOf('K100|红|S|2|50|', 'K100|红|S|1|52|')).toMatchObject([
    {
      quantity: 3,
      unitPrice: undefined,
      issues: [{ message: '红/S 识别到 ¥52 与 ¥50，请明确单价后再确认' }],
    },
  ])
  expect(rowsOf('K200|||5|30|', 'K200|||2|28|')).toHaveLength(2)
})

it('keeps what may go back apart from what came', () => {
  const rows = rowsOf('退K900|||2|99|198', 'K900|||3|99|297')
  expect(rows.map(({ quantity }) => quantity)).toEqual([2, 3])
})

test.each([
  [
    [
      ['款号', 'K100'],
      ['名称', '卫衣'],
    ],
    'K100__卫衣~C',
  ],
  [
    [
      ['款号', 'K100'],
      ['名称', '卫衣~B'],
    ],
    'K100__卫衣~C',
  ],
  [[['款号', 'K100/卫衣']], 'K100__卫衣~C'],
] as const)('a new product %j beside ~A and ~B is %s', (fields, code) => {
  const identifierFields = fields.map(([name, value]) => ({ name, value }))
  const row = { productCode: '', identifierFields }
  const nameDiscriminator = nextNameDiscriminator(row, [
    'K100__卫衣~A',
    'k100__卫衣~b',
    'K1__卫衣~C',
  ])
  expect(getPurchaseOcrProposedDisplayCode({ ...row, nameDiscriminator })).toBe(code)
})

it('counts letters as spreadsheets do', () => {
  expect(['', 'A', 'Z', 'AZ', 'ZZ'].map(incrementExcelColumnToken)).toEqual([
    'A',
    'B',
    'AA',
    'BA',
    'AAA',
  ])
})
