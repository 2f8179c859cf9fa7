import { expect, it } from 'vitest'
import type { PrintCommand } from '../paper/commands'
import { buildQrSelfTestCommands } from '../paper/selfTests'
import { encodeEscP2Commands } from './escp2'
import { findEscPosGraphicCommands } from './graphicCommands'
import { summarizeEscP2Layout } from './inspect'
import { buildNativeQrCommand, encodeQrRaster, encodeQrRasterRow } from './qr'
import { renderTableRowLines } from './tableRows'

const hex = (bytes: Iterable<number>) =>
  [...bytes].map((byte) => byte.toString(16).padStart(2, '0').toUpperCase()).join(' ')

const SET_UP = '1B 40 1C 26 1B 32 1B 43 21 1B 4F 1B 78 01 1B 6C 03'

it.each<[PrintCommand, string]>([
  [
    { type: 'text', content: 'A\n', align: 'center', bold: true },
    '1B 61 01 1B 45 1B 47 41 0A 1B 46 1B 48 1B 61 00',
  ],
  [{ type: 'feed' }, '0A'],
  [{ type: 'cut' }, '0C'],
  [{ type: 'raw', bytes: [1, 2] }, '01 02'],
])('tells a dot-matrix printer %j', (command, bytes) => {
  expect(hex(encodeEscP2Commands([command], 'gb18030'))).toBe(`${SET_UP} ${bytes}`)
})

it('draws a QR code in the middle of the paper, in bands', () => {
  const layout = { paperDots: 384, moduleScale: 6 }
  const { bytes, ...facts } = encodeQrRaster('TEST', layout)
  expect(facts).toEqual({
    widthDots: 280,
    heightDots: 174,
    bandCount: 11,
    leftPadDots: 105,
    moduleScale: 6,
    version: 1,
  })
  expect(bytes).toHaveLength(6178)
  expect(hex(bytes.slice(0, 8))).toBe('1D 76 30 00 23 00 10 00')
  const wide = encodeQrRaster('TEST', { ...layout, paperDots: 576 })
  expect(wide.leftPadDots).toBe(201)
})

it('draws two codes at one size, that of the longer one', () => {
  const long = 'x'.repeat(100)
  const layout = { paperDots: 576, moduleScale: 6 }
  expect(encodeQrRasterRow('TEST', long, layout).version).toBe(encodeQrRaster(long, layout).version)
})

it('gives a printer the text of a QR code', () => {
  const payload = [0x54, 0x45, 0x53, 0x54]
  expect(hex(buildNativeQrCommand(payload))).toBe(
    '1D 28 6B 04 00 31 41 32 00 1D 28 6B 03 00 31 43 06 1D 28 6B 03 00 31 45 31 1D 28 6B 07 00 31 50 30 54 45 53 54 1D 28 6B 03 00 31 51 30',
  )
})

it('finds every image and code in what was sent, and nothing inside them', () => {
  const raw = buildQrSelfTestCommands('58mm').flatMap((command) =>
    command.type === 'raw' ? command.bytes : [],
  )
  const kinds = findEscPosGraphicCommands(Uint8Array.from(raw)).map(({ kind }) => kind)
  const countOf = (wanted: string) => kinds.filter((kind) => kind === wanted).length
  expect(['qr-store', 'qr-print', 'qr-setup', 'raster'].map(countOf)).toEqual([5, 5, 14, 11])
})

it('sees a form that has no room for all its lines', () => {
  const page = (lines: number): readonly PrintCommand[] => [
    { type: 'feed', lines },
    { type: 'cut' },
  ]
  expect(summarizeEscP2Layout(page(30), 100, 33)).toMatchObject({
    lineFeedsPerPage: [30],
    nearPageEnd: true,
    atOrBeyondPageLength: false,
  })
  expect(summarizeEscP2Layout([], 100, 33).lineFeedsPerPage).toEqual([0])
})

it('never cuts a figure: the texts beside it give their room', () => {
  const cells = [
    { text: '很长的商品名称', flex: 42 },
    { text: '1200', flex: 20, align: 'right' },
    { text: '￥1280000.55', flex: 38, align: 'right' },
  ] as const
  expect(renderTableRowLines(cells, 'spaced', 24)).toEqual([
    '很长的 1200 ￥1280000.55',
    '商品名',
    '称',
  ])
  expect(renderTableRowLines([{ text: '规格', flex: 1 }], 'bordered', 8)).toEqual(['|规格  |'])
})

it('breaks a cell between colours, then between words, and a size only when nothing else is left', () => {
  const cells = [{ text: '灰色 2XL/3, 焦糖色 2XL/12', flex: 1 }]
  expect(renderTableRowLines(cells, 'spaced', 11)).toEqual(['灰色 2XL/3,', '焦糖色', '2XL/12'])
})
