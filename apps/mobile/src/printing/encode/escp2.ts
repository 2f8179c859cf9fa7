/** For dot-matrix printers (ESC/P2 with Chinese characters) on continuous forms. */

import { createLogger } from '../../log/logger'
import type { PrintCommand, TextCommand } from '../paper/commands'
import { encodeText, normalizeThermalPrintText } from '../paper/width'
import { collapseAdjacentLines } from './collapse'
import { renderTableRowLines } from './tableRows'

export const ESCP2_PAGE_COLUMNS = 100
export const ESCP2_LEFT_MARGIN_COLUMNS = 3
/** At six lines an inch: half a sheet. */
export const ESCP2_PAGE_LINES = 33

const logger = createLogger('EscP2Encoder')

const SET_UP = [
  // Initialise; Chinese characters; six lines an inch.
  [0x1b, 0x40, 0x1c, 0x26, 0x1b, 0x32],
  [0x1b, 0x43, ESCP2_PAGE_LINES],
  // No skip over the perforation; letter quality.
  [0x1b, 0x4f, 0x1b, 0x78, 1],
  [0x1b, 0x6c, ESCP2_LEFT_MARGIN_COLUMNS],
].flat()

const BOLD = { on: [0x1b, 0x45, 0x1b, 0x47], off: [0x1b, 0x46, 0x1b, 0x48] }
const ALIGNMENTS = { left: 0, center: 1, right: 2 } as const

export function encodeEscP2Commands(
  commands: readonly PrintCommand[],
  textEncoding: string,
): Uint8Array {
  const bytesOf = (text: string) => [...encodeText(normalizeThermalPrintText(text), textEncoding)]
  return Uint8Array.from([
    ...SET_UP,
    ...collapseAdjacentLines(commands).flatMap((command) => encodeCommand(command, bytesOf)),
  ])
}

function encodeCommand(
  command: PrintCommand,
  bytesOf: (text: string) => readonly number[],
): readonly number[] {
  switch (command.type) {
    case 'text':
      return encodeTextCommand(command, bytesOf)
    case 'line':
      return bytesOf(`${(command.char ?? '-').repeat(ESCP2_PAGE_COLUMNS)}\n`)
    case 'feed':
      return new Array<number>(command.lines ?? 1).fill(0x0a)
    case 'cut':
      // On to the next form.
      return [0x0c]
    case 'table-row': {
      const lines = renderTableRowLines(command.cells, command.variant, ESCP2_PAGE_COLUMNS)
      const { on, off } = command.bold ? BOLD : NOTHING
      return [0x1b, 0x61, 0, ...on, ...lines.flatMap((line) => bytesOf(`${line}\n`)), ...off]
    }
    case 'raw':
      return command.bytes
    case 'qrcode':
    case 'qrcode-row':
      logger.warn(`Skipping unsupported ESC/P-K command type: ${command.type}`)
      return []
  }
}

const NOTHING = { on: [], off: [] }

function encodeTextCommand(
  { content, align = 'left', bold, width = 1, height = 1 }: TextCommand,
  bytesOf: (text: string) => readonly number[],
): readonly number[] {
  const { on, off } = bold ? BOLD : NOTHING
  const isWide = width > 1
  const isHigh = height > 1
  return [
    ...[0x1b, 0x61, ALIGNMENTS[align]],
    ...on,
    ...(isWide ? [0x1b, 0x57, 1] : []),
    ...(isHigh ? [0x1b, 0x77, 1] : []),
    ...bytesOf(content),
    ...(isWide ? [0x1b, 0x57, 0] : []),
    ...(isHigh ? [0x1b, 0x77, 0] : []),
    ...off,
    ...(align === 'left' ? [] : [0x1b, 0x61, 0]),
  ]
}
