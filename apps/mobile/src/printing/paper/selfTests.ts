/** Pages that show what a printer can do. */

import {
  buildNativeQrCommand,
  clampQrModuleScale,
  encodeQrRaster,
  type NativeQrOptions,
  paperWidthDots,
} from '../encode/qr'
import type { PrintCell, PrintCommand, TextCommand } from './commands'
import type { PaperSize } from './templates'
import { formatPrintedTime } from './texts'

interface NativeVariant {
  readonly id: string
  readonly label: string
  readonly payload: string
  readonly options?: NativeQrOptions
}

const LONG_PAYLOAD = 'https://pay.example.com/collect/0123456789/abcdefghijklmnopqrstuvwxyz?v=01'

const QR_SELF_TEST_NATIVE_VARIANTS: readonly NativeVariant[] = [
  { id: 'A', label: 'model2 size6 M short', payload: 'TEST' },
  { id: 'B', label: 'no model-select', payload: 'TEST', options: { includeModelSelect: false } },
  { id: 'C', label: 'model1', payload: 'TEST', options: { model: 1 } },
  { id: 'D', label: 'size3', payload: 'TEST', options: { moduleSize: 3 } },
  { id: 'E', label: `model2 size6 long(${LONG_PAYLOAD.length}B)`, payload: LONG_PAYLOAD },
]

/** The same code in every way that printers know. Both marks of a section stand on paper if none of it was lost. */
export function buildQrSelfTestCommands(paperSize: PaperSize): readonly PrintCommand[] {
  const layout = {
    moduleScale: clampQrModuleScale(6),
    paperDots: paperWidthDots(paperSize),
  }
  return [
    text('二维码自检\n', { align: 'center', bold: true }),
    text('每段两个标记都在=该段未吞字节\n'),
    { type: 'line' },
    ...QR_SELF_TEST_NATIVE_VARIANTS.flatMap(({ id, label, payload, options }) => {
      const bytes = [...payload].map((character) => character.charCodeAt(0) & 0x7f)
      return section(id, label, buildNativeQrCommand(bytes, options))
    }),
    ...section('F', 'raster GS v 0', encodeQrRaster('TEST', layout).bytes),
    { type: 'line' },
    { type: 'feed', lines: 3 },
    { type: 'cut' },
  ]
}

function section(id: string, label: string, bytes: readonly number[]): readonly PrintCommand[] {
  return [
    text(`>>${id} ${label}\n`),
    { type: 'raw', bytes },
    { type: 'feed', lines: 1 },
    text(`${id}<<\n`),
    { type: 'feed', lines: 1 },
  ]
}

/** For dot-matrix printers. Both rulers are wider than the form: they show where the printer breaks a line. */
export function buildEscP2SmokeCommands(): readonly PrintCommand[] {
  return [
    text('针打自检 241-2\n', { align: 'center', bold: true, width: 2, height: 2 }),
    { type: 'feed', lines: 1 },
    text('-- 半角刻度(13.3cpi) --\n'),
    text(`${'1234567890'.repeat(11)}\n`),
    text('-- 全角刻度(6.7cpi) --\n'),
    text(`${'一二三四五六七八九十'.repeat(6)}\n`),
    text('-- 中英混排(1汉字应=2半角) --\n'),
    text('AB中文CD中文EFGH\n'),
    text('12澄序34进销56存78\n'),
    { type: 'feed', lines: 1 },
    smokeRow(['品名', '规格', '数量', '单价', '金额'], true),
    smokeRow(['韩版卫衣', '浅灰/M', '12', '58.00', '696.00']),
    smokeRow(['牛仔马甲', '蓝色/160', '3', '120.00', '360.00']),
    { type: 'feed', lines: 1 },
    text('澄序 · 进销存\n', { align: 'center' }),
    { type: 'feed', lines: 2 },
    { type: 'cut' },
  ]
}

/** For thermal printers. */
export function buildTestReceipt(now: Date): readonly PrintCommand[] {
  return [
    text('=== 打印测试 ===\n', { align: 'center', bold: true }),
    { type: 'feed', lines: 1 },
    text('如果您能看到这条消息，\n'),
    text('打印机已成功连接！\n'),
    { type: 'feed', lines: 1 },
    { type: 'line' },
    text('澄序 - 进销存系统\n', { align: 'center' }),
    text(`打印时间: ${formatPrintedTime(now)}\n`, { align: 'center' }),
    { type: 'feed', lines: 1 },
    text('中文测试: 澄序进销存\n'),
    text('数字测试: 0123456789\n'),
    text('符号测试: ¥$@#%&*()+-=\n'),
    { type: 'feed', lines: 3 },
    { type: 'cut' },
  ]
}

function text(content: string, look: Omit<TextCommand, 'type' | 'content'> = {}): TextCommand {
  return { type: 'text', content, ...look }
}

function smokeRow(texts: readonly string[], bold = false): PrintCommand {
  const cells = texts.map(
    (cell, index): PrintCell => ({
      text: cell,
      flex: [3, 2][index] ?? 1,
      ...(index > 1 && { align: 'right' }),
    }),
  )
  return { type: 'table-row', variant: 'bordered', bold, cells }
}
