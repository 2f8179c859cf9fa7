/** What a job was made of, for the log: when a receipt comes out wrong, this tells whose fault it was. */

import type { PrintCommand } from '../paper/commands'
import { getDisplayWidth } from '../paper/width'
import { collapseAdjacentLines } from './collapse'
import { findEscPosGraphicCommands, type GraphicCommand } from './graphicCommands'
import { renderTableRowLines } from './tableRows'

export function findSequenceOffsets(
  bytes: Uint8Array,
  sequence: readonly number[],
): readonly number[] {
  // every() is true for an empty array, so without this an empty sequence would match at each
  // start from 0 up to and including bytes.length.
  if (sequence.length === 0) return []
  const offsets: number[] = []
  // The last start is where the sequence just fits: two wanted bytes in a job of five are tried at
  // 0 to 3. In a job shorter than the sequence the bound is negative and nothing is tried. Matches
  // may overlap.
  for (let start = 0; start <= bytes.length - sequence.length; start += 1) {
    if (sequence.every((byte, index) => bytes[start + index] === byte)) offsets.push(start)
  }
  return offsets
}

/**
 * Codes and images come from a walk over whole commands, while resets, FS . and cuts come from a
 * plain search for their two bytes. A reset at offset 0 is the normal start of a job, so
 * extraInitAfterStart looks only at later ones.
 */
export function inspectEscPosBytes(bytes: Uint8Array) {
  const graphics = findEscPosGraphicCommands(bytes)
  const ofKind = (kind: GraphicCommand['kind']) => graphics.filter((found) => found.kind === kind)
  const escAtOffsets = findSequenceOffsets(bytes, [0x1b, 0x40])
  return {
    totalBytes: bytes.length,
    escAtOffsets,
    extraInitAfterStart: escAtOffsets.some((offset) => offset > 0),
    fsDotCount: findSequenceOffsets(bytes, [0x1c, 0x2e]).length,
    qrStoreCount: ofKind('qr-store').length,
    qrPrintCount: ofKind('qr-print').length,
    qrPrintOffsets: ofKind('qr-print').map(({ start }) => start),
    rasterCount: ofKind('raster').length,
    cutOffsets: findSequenceOffsets(bytes, [0x1d, 0x56]),
    hexHead: toHex(bytes.subarray(0, EDGE_LENGTH)),
    hexTail: toHex(bytes.subarray(-EDGE_LENGTH)),
  }
}

/**
 * subarray stops at the ends of the job, so one of fewer than 32 bytes appears whole in both head
 * and tail.
 */
const EDGE_LENGTH = 32

/**
 * The page length has to be the expected one for hasPageLengthCommand: a form of 66 lines is
 * looked for as 1b 43 42, and another length counts as no command.
 */
export function summarizeEscP2Bytes(bytes: Uint8Array, pageLines: number) {
  const countOf = (...sequence: readonly number[]) => findSequenceOffsets(bytes, sequence).length
  return {
    totalBytes: bytes.length,
    lineFeedCount: countOf(0x0a),
    formFeedCount: countOf(0x0c),
    endsWithFormFeed: bytes.at(-1) === 0x0c,
    hasChineseMode: countOf(0x1c, 0x26) > 0,
    hasPageLengthCommand: countOf(0x1b, 0x43, pageLines & 0xff) > 0,
    boldOnCount: countOf(0x1b, 0x45),
    boldOffCount: countOf(0x1b, 0x46),
  }
}

/** Whether a form has room for what is printed on it. */
export function summarizeEscP2Layout(
  commands: readonly PrintCommand[],
  columns: number,
  pageLines: number,
) {
  const collapsed = collapseAdjacentLines(commands)
  // One count of lines for each page. The first stands ready for what comes before any cut, and a
  // cut opens the next.
  const pages = [0]
  const counts = {
    textOverWidthLines: 0,
    doubleHeightTextLines: 0,
    wrappedTableRows: 0,
    unmeasuredRawCommands: 0,
  }
  for (const command of collapsed) {
    if (command.type === 'cut') {
      pages.push(0)
      continue
    }
    const lines = countLines(command, columns)
    pages[pages.length - 1] = (pages.at(-1) ?? 0) + lines
    if (command.type === 'raw') counts.unmeasuredRawCommands += 1
    // More than one line means that a cell was wrapped, or that a name and its value were stacked.
    if (command.type === 'table-row' && lines > 1) counts.wrappedTableRows += 1
    if (command.type !== 'text') continue
    const { content, width = 1, height = 1 } = command
    // Blank lines have no width to measure, so they are dropped here, though countLines has
    // counted their feeds: "a\n\nb\n" gives two pieces but three lines.
    const pieces = content.split('\n').filter(Boolean)
    // Wide letters count double: on 80 columns a piece of 41 needs 82 and is over the width.
    const scale = width > 1 ? 2 : 1
    counts.textOverWidthLines += pieces.filter(
      (piece) => getDisplayWidth(piece) * scale > columns,
    ).length
    if (height > 1) counts.doubleHeightTextLines += pieces.length
  }
  // A cut ends a page and begins none.
  if (collapsed.at(-1)?.type === 'cut') pages.pop()
  // The fullest page decides both flags. With 66 lines to a page, 63 sets nearPageEnd and 66 sets
  // atOrBeyondPageLength as well.
  const longest = Math.max(0, ...pages)
  return {
    lineFeedsPerPage: pages,
    ...counts,
    nearPageEnd: longest >= pageLines - 3,
    atOrBeyondPageLength: longest >= pageLines,
  }
}

/**
 * Payloads are described by length and character range and are not copied into the summary. Both
 * codes of a qrcode-row carry the index of their one command, and a code without a size is
 * reported as 6.
 */
export function summarizePrintCommands(commands: readonly PrintCommand[]) {
  const types = commands.map(({ type }) => type)
  const indexOf = (...wanted: readonly PrintCommand['type'][]) => {
    const index = types.findIndex((type) => wanted.includes(type))
    return index === -1 ? undefined : index
  }
  const typeCounts: Partial<Record<PrintCommand['type'], number>> = {}
  for (const type of types) typeCounts[type] = (typeCounts[type] ?? 0) + 1
  return {
    commandCount: commands.length,
    typeCounts,
    sequence: types.join(','),
    cutIndex: indexOf('cut'),
    firstQrIndex: indexOf('qrcode', 'qrcode-row'),
    qr: commands.flatMap((command, index) =>
      payloadsOf(command).map(({ payload, size = 6 }) => ({
        index,
        size,
        payloadLength: payload.length,
        asciiOnly: [...payload].every((character) => character.charCodeAt(0) <= 0x7f),
      })),
    ),
  }
}

function payloadsOf(command: PrintCommand) {
  if (command.type === 'qrcode') return [{ payload: command.data, size: command.size }]
  if (command.type !== 'qrcode-row') return []
  const { left, right, size } = command
  return [
    { payload: left, size },
    { payload: right, size },
  ]
}

function countLines(command: PrintCommand, columns: number): number {
  switch (command.type) {
    case 'text':
      // Counts line feeds, not pieces: "a\nb\n" splits into three and feeds twice. A text without
      // a newline adds nothing to the page.
      return command.content.split('\n').length - 1
    case 'line':
      return 1
    case 'feed':
      return command.lines ?? 1
    case 'table-row':
      return renderTableRowLines(command.cells, command.variant, columns).length
    default:
      return 0
  }
}

function toHex(bytes: Uint8Array): string {
  // Spread into a plain array first, because map on a Uint8Array would turn the strings back into
  // numbers.
  return [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join(' ')
}
