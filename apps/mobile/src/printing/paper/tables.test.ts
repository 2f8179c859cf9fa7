import { expect, it } from 'vitest'
import type { PrintCommand } from './commands'
import { buildLineItemTable, type LineItem, type LineItemTableOptions } from './tables'

const shirt: LineItem = {
  name: 'A1',
  quantity: 12,
  unitPrice: 5,
  amount: 60,
  isPackPrice: true,
  packRatio: 6,
  spec: '红 M',
}

const options: LineItemTableOptions = {
  lineWidth: 48,
  showUnitPrice: true,
  showSpec: true,
  barcodes: 'none',
  totals: { quantity: '12', amount: '￥60' },
}

const rowsOf = (commands: readonly PrintCommand[]) =>
  commands.flatMap((command) =>
    command.type === 'table-row' ? [command.cells.map(({ text }) => text).join('|')] : [],
  )
const widthsOf = (commands: readonly PrintCommand[]) =>
  commands
    .flatMap((command) => (command.type === 'table-row' ? [command.cells] : []))[0]
    ?.map(({ flex }) => flex)

it('tells packs and their price, and closes with the totals', () => {
  expect(rowsOf(buildLineItemTable([shirt], options))).toEqual([
    '商品|规格|数量|单价|小计',
    'A1|红 M|2|30/盒|￥60',
    '合计:||12||￥60',
  ])
})

it.each([
  [{}, [11, 17, 4, 5, 7]],
  [{ showUnitPrice: false }, [11, 23, 4, 7]],
  [{ lineWidth: 64 }, [14, 28, 4, 6, 8]],
  // A long amount takes its room from the colours and sizes.
  [{ totals: { quantity: '12', amount: '￥1234567.89' } }, [11, 12, 4, 5, 12]],
  [{ showSpec: false }, [42, 20, 20, 18]],
])('with %j its columns are %j wide', (changes, widths) => {
  const plain = { ...shirt, packRatio: null }
  expect(widthsOf(buildLineItemTable([plain], { ...options, ...changes }))).toEqual(widths)
})

it('shows barcodes only if there are any, and specs below their goods on narrow paper', () => {
  const barcoded = { ...shirt, barcode: '690' }
  const narrow = { ...options, lineWidth: 32, barcodes: 'caption' } as const
  expect(rowsOf(buildLineItemTable([barcoded], narrow))[2]).toBe('|红 M')
  expect(buildLineItemTable([barcoded], narrow)).toContainEqual({
    type: 'text',
    content: '条码：690\n',
  })
  const columns = { ...options, barcodes: 'column' } as const
  const inPieces = { ...barcoded, packRatio: null }
  expect(widthsOf(buildLineItemTable([inPieces], columns))).toEqual([16, 20, 30, 10, 10, 14])
  expect(widthsOf(buildLineItemTable([{ ...shirt, packRatio: null }], columns))?.length).toBe(5)
})
