import { systemPrintSettingsDtoSchema } from '@corvane/shared/records'
import { expect, it } from 'vitest'
import { PrinterDecoder } from '../../../../tools/virtualPrinter/decoder'
import { PRINTER_MODELS, type PrinterModelName } from '../../../../tools/virtualPrinter/models'
import type { PrintedReceipt } from '../../../../tools/virtualPrinter/paper'
import { readCodes } from '../../../../tools/virtualPrinter/readCodes'
import { encodeForConfig } from './encode/encodeForConfig'
import { type PrintContext, resolveReceiptLayout } from './formatters/layout'
import { salesOrderFormatter } from './formatters/salesOrder'
import { inventoryCheckFormatter } from './formatters/stock'
import type { PrintCommand } from './paper/commands'
import { fitToPaper } from './paper/fit'
import { templateContentSchema } from './paper/templates'
import type { SalesOrderPrintOptions } from './prepare/salesOrder'

const WECHAT = 'https://u.wechat.com/abc'
const PAYMENT = 'wxp://f2f0abc'

const sale: SalesOrderPrintOptions = {
  billNo: 'XS20261223-0017',
  billDate: new Date(2026, 11, 23, 18, 5),
  customerName: '王姐',
  customerPhone: undefined,
  items: [
    {
      code: '26246/慵懒雪纺百褶裙',
      colorSize: '藏青 XL',
      quantity: 1200,
      unitPrice: 128.5,
      amount: 154_200,
      isRepurchase: false,
      // The command that cuts the paper.
      barcode: '690\x1dV\x00',
    },
  ],
  subtotal: 154_200,
  discount: 0,
  total: 154_200,
  paidAmount: 0,
  changeDue: 0,
  remark: '开钱箱\x1bp\x00 · 尾货一起发，包装要好；颜色不对可以换，周五以前送到店里来',
  partnerDeleted: false,
}

function print(
  model: PrinterModelName,
  format: (context: PrintContext) => readonly PrintCommand[],
): PrintedReceipt | undefined {
  const isDotMatrix = model === 'dot-matrix'
  const paperSize = isDotMatrix ? '58mm' : model
  const context: PrintContext = {
    printerName: '小李',
    printTime: new Date(),
    shopName: '四季青女装批发总店南街分店',
    medium: isDotMatrix ? 'print-dm' : 'print',
    paperSize,
    settings: systemPrintSettingsDtoSchema.parse({
      wechatQrPayload: WECHAT,
      paymentQrPayload: PAYMENT,
    }),
  }
  const { lineWidth } = resolveReceiptLayout(context, undefined)
  const commands = fitToPaper(format(context), lineWidth)
  const deviceKind = isDotMatrix ? 'escp2' : 'escpos'
  const bytes = encodeForConfig(commands, { deviceKind, textEncoding: 'gb18030' }, paperSize)
  const { receipts } = new PrinterDecoder(PRINTER_MODELS[model]).push(bytes)
  expect(receipts).toHaveLength(1)
  return receipts[0]
}

const linesOf = (receipt: PrintedReceipt | undefined) =>
  receipt?.items.flatMap((item) => (item.kind === 'line' ? [item] : [])) ?? []

it.each(Object.keys(PRINTER_MODELS) as PrinterModelName[])(
  'a sale stands whole on paper of %s, whatever its texts hold',
  async (model) => {
    const receipt = print(model, (context) => salesOrderFormatter(context, sale))
    expect(receipt?.errors).toEqual([])
    const lines = linesOf(receipt)
    expect(lines.filter(({ wrapped }) => wrapped)).toEqual([])
    const amounts = lines.filter(({ text }) => /￥154200\|?$/u.test(text))
    // Of the goods, in all, and to be paid.
    expect(amounts.length).toBeGreaterThanOrEqual(3)
    const { columns } = PRINTER_MODELS[model]
    expect(amounts.map((line) => line.columns)).toEqual(amounts.map(() => columns))
    expect(lines.map(({ text }) => text).join('\n')).toContain('条码：690?V?')
    expect(await readCodes(receipt?.items ?? [])).toEqual(
      model === 'dot-matrix' ? [] : [WECHAT, PAYMENT],
    )
  },
)

const gloves = {
  code: 'B13/手套',
  quantity: 12,
  unitPrice: 4,
  amount: 48,
  isRepurchase: false,
  isPackPrice: true,
  packRatio: 12,
  packUnitName: '盒',
}
const textOf = (receipt: PrintedReceipt | undefined) =>
  linesOf(receipt)
    .map(({ text }) => text.replace(/\s+/gu, ' '))
    .join('\n')

it('says of a sum below packs that it counts pieces, and tells the figures of one row in one unit', () => {
  const packed = { ...sale, items: [gloves, { ...gloves, code: 'B14/袜子' }] }
  expect(textOf(print('58mm', (context) => salesOrderFormatter(context, packed)))).toContain(
    '合计: 24个',
  )

  const count = (bookQuantity: number, actualQuantity: number) => ({
    ...gloves,
    spec: undefined,
    bookQuantity,
    actualQuantity,
  })
  const items = [count(24, 13), count(24, 12)]
  const check = { billNo: 'PD1', billDate: new Date(), canViewStock: true, items }
  const text = textOf(print('80mm', (context) => inventoryCheckFormatter(context, check)))
  expect(text).toContain('B13/手套 24 13 -11')
  expect(text).toContain('B13/手套 2/盒 1/盒 -1/盒')
  expect(text).toContain('净差异 -23个')
})

it.each([true, false])('tells how the shop is reached if its template says so: %s', (isWanted) => {
  const template = templateContentSchema.parse({
    paperSize: '80mm',
    footer: { showCompanyInfo: isWanted },
  })
  const shop = { shopPhone: '0571-8800', shopAddress: '北门 128 号' }
  const text = textOf(
    print('80mm', (context) => salesOrderFormatter({ ...context, ...shop }, sale, template)),
  )
  expect(text.includes('电话：0571-8800\n地址：北门 128 号')).toBe(isWanted)
})

it('prints long codes below each other, and leaves out what no code can hold', () => {
  const long = `https://pay.example.com/${'x'.repeat(600)}`
  const receipt = print('58mm', () => [
    { type: 'qrcode-row', left: long, right: PAYMENT },
    { type: 'qrcode', data: '长'.repeat(2_000) },
    { type: 'cut' },
  ])
  expect(receipt?.errors).toEqual([])
  expect(receipt?.items.filter(({ kind }) => kind === 'image')).toHaveLength(2)
})
