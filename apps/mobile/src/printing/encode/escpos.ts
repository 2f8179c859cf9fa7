/** For thermal printers (ESC/POS). */

import { createLogger } from '../../log/logger'
import type { PrintAlign, PrintCommand, QrCodeRowCommand, TextCommand } from '../paper/commands'
import { PAPER_LINE_WIDTH, type PaperSize } from '../paper/templates'
import { encodeText, normalizeThermalPrintText } from '../paper/width'
import {
  clampQrModuleScale,
  encodeQrRaster,
  encodeQrRasterRow,
  paperWidthDots,
  type QrRaster,
} from './qr'
import { renderTableRowLines } from './tableRows'

export interface EscPosOptions {
  readonly paperSize: PaperSize
  readonly textEncoding: string
}

const logger = createLogger('EscPosEncoder')

const LINE_FEED = 0x0a
const INITIALISE = [0x1b, 0x40]
const CHINESE_MODE = [0x1c, 0x26]
/** Feeds up to the blade first. */
const CUT = [0x1d, 0x56, 0x42, 0]
const ALIGNMENTS: Readonly<Record<PrintAlign, number>> = { left: 0, center: 1, right: 2 }

export function encodeCommands(
  commands: readonly PrintCommand[],
  { paperSize, textEncoding }: EscPosOptions,
): Uint8Array {
  const columns = PAPER_LINE_WIDTH[paperSize]
  const paper = createPaper(textEncoding)
  const paperDots = paperWidthDots(paperSize)
  for (const command of commands) {
    switch (command.type) {
      case 'text':
        paper.align(command.align ?? 'left')
        paper.styled(command, () => paper.text(command.content))
        break
      case 'line':
        paper.align('left')
        paper.text(`${(command.char ?? '-').repeat(columns)}\n`)
        break
      case 'table-row':
        paper.align('left')
        paper.styled({ bold: command.bold }, () => {
          for (const line of renderTableRowLines(command.cells, command.variant, columns)) {
            paper.text(`${line}\n`)
          }
        })
        break
      case 'feed':
        paper.bytes(new Array<number>(command.lines ?? 1).fill(LINE_FEED))
        break
      case 'cut':
        paper.beginLine()
        paper.bytes(CUT)
        break
      case 'raw':
        paper.bytes(command.bytes)
        break
      case 'qrcode':
        paper.image(drawQrCodes([command.data], command.size, paperDots))
        break
      case 'qrcode-row':
        paper.image(drawPair(command, paperDots))
        break
    }
  }
  return paper.finish()
}

/** Alignment, images and cuts take effect at the beginning of a line only. */
function createPaper(textEncoding: string) {
  const isChinese = /^(?:gb|cp936|euc-?cn)/iu.test(textEncoding)
  const written: number[] = [...INITIALISE, ...(isChinese ? CHINESE_MODE : [])]
  let isLineOpen = false
  let alignment: PrintAlign = 'left'

  const bytes = (added: Iterable<number>) => {
    for (const byte of added) written.push(byte)
  }
  const beginLine = () => {
    if (isLineOpen) written.push(LINE_FEED)
    isLineOpen = false
  }
  const align = (wanted: PrintAlign) => {
    if (wanted === alignment) return
    beginLine()
    alignment = wanted
    bytes([0x1b, 0x61, ALIGNMENTS[wanted]])
  }
  return {
    align,
    beginLine,
    text(content: string): void {
      if (!content) return
      bytes(encodeText(normalizeThermalPrintText(content), textEncoding))
      isLineOpen = !content.endsWith('\n')
    },
    styled(
      { bold, width = 1, height = 1 }: Pick<TextCommand, 'bold' | 'width' | 'height'>,
      print: () => void,
    ): void {
      // Chinese characters grow by this command only, not by the older ESC !
      const size = ((width - 1) << 4) | (height - 1)
      if (bold) bytes([0x1b, 0x45, 1])
      if (size) bytes([0x1d, 0x21, size])
      print()
      if (size) bytes([0x1d, 0x21, 0])
      if (bold) bytes([0x1b, 0x45, 0])
    },
    bytes(added: readonly number[]): void {
      bytes(added)
      if (added.length > 0) isLineOpen = false
    },
    image(rasters: readonly QrRaster[]): void {
      align('left')
      beginLine()
      for (const raster of rasters) bytes(raster.bytes)
    },
    finish: () => Uint8Array.from(written),
  }
}

/** One below the other where the paper is too narrow for both. */
function drawPair({ left, right, size }: QrCodeRowCommand, paperDots: number): readonly QrRaster[] {
  try {
    return [encodeQrRasterRow(left, right, { paperDots, moduleScale: clampQrModuleScale(size) })]
  } catch {
    return drawQrCodes([left, right], size, paperDots)
  }
}

/** A text that no code can hold is left out: the customer still needs the receipt. */
function drawQrCodes(
  texts: readonly string[],
  size: number | undefined,
  paperDots: number,
): readonly QrRaster[] {
  return texts.flatMap((text) => {
    try {
      return [encodeQrRaster(text, { paperDots, moduleScale: clampQrModuleScale(size ?? 6) })]
    } catch (error) {
      logger.warn('A QR code is left out', { length: text.length, error })
      return []
    }
  })
}
