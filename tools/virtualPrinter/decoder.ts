/**
 * Reads the data of a print job as a printer does: byte by byte, as it arrives. What it doesn't know is an error with
 * its place, never passed over.
 */

import { Paper, type PaperRoll, type PrintedReceipt, type Style } from './paper'

export type PrinterLanguage = 'escpos' | 'escp2'

export interface PrinterModel extends PaperRoll {
  readonly language: PrinterLanguage
}

export interface DecodedInput {
  readonly receipts: readonly PrintedReceipt[]
  /** To be sent back at once. */
  readonly answer: Uint8Array
}

/** Fits a whole command into the bytes that are there, or asks for more. */
type Reader = (bytes: Uint8Array, at: number) => Step | 'more'

interface Step {
  readonly length: number
  readonly run?: () => void
}

const chineseText = new TextDecoder('gb18030', { fatal: true })
const STATUS_ANSWER = 0x12

export class PrinterDecoder {
  readonly #paper: Paper
  readonly #commands: ReadonlyMap<number, Reader>
  #pending: Uint8Array = new Uint8Array()
  /** Of the receipt that is being printed. */
  #offset = 0
  #receipts: PrintedReceipt[] = []
  #answer: number[] = []
  #qr = { moduleSize: 3, payload: '' }

  constructor({ language, ...roll }: PrinterModel) {
    this.#paper = new Paper(roll)
    this.#commands = language === 'escpos' ? this.#escPos() : this.#escP2()
  }

  push(bytes: Uint8Array): DecodedInput {
    const input = Uint8Array.from([...this.#pending, ...bytes])
    let at = 0
    while (at < input.length) {
      const step = this.#next(input, at)
      if (step === 'more') break
      step.run?.()
      at += step.length
      this.#offset += step.length
      if (step.run === this.#tearOff) this.#offset = 0
    }
    this.#pending = input.subarray(at)
    const decoded = { receipts: this.#receipts, answer: Uint8Array.from(this.#answer) }
    this.#receipts = []
    this.#answer = []
    return decoded
  }

  /** The connection has ended. */
  end(): readonly PrintedReceipt[] {
    if (this.#pending.length > 0) {
      this.#paper.fail(this.#offset, 'The data ends in the middle of a command or a character')
      this.#pending = new Uint8Array()
    }
    return this.#paper.isEmpty ? [] : [this.#paper.tearOff(false, this.#offset)]
  }

  #next(bytes: Uint8Array, at: number): Step | 'more' {
    const first = bytes[at] ?? 0
    const command = this.#commands.get(first)
    if (command) return command(bytes, at)
    if (first < 0x20 || first === 0x7f) {
      return this.#unknown(1, `Unknown control character ${hex([first])}`)
    }
    return first < 0x80 ? this.#write(String.fromCharCode(first), 1) : this.#chinese(bytes, at)
  }

  #chinese(bytes: Uint8Array, at: number): Step | 'more' {
    const second = bytes[at + 1]
    if (second === undefined) return 'more'
    const length = second >= 0x30 && second <= 0x39 ? 4 : 2
    if (length === 4) return this.#unknown(4, 'A character that printers do not have')
    try {
      return this.#write(chineseText.decode(bytes.subarray(at, at + 2)), 2)
    } catch {
      return this.#unknown(1, `No character: ${hex(bytes.subarray(at, at + 2))}`)
    }
  }

  #write(character: string, length: number): Step {
    return { length, run: () => this.#paper.write(character) }
  }

  #unknown(length: number, message: string): Step {
    return { length, run: () => this.#paper.fail(this.#offset, message) }
  }

  readonly #tearOff = (): void => {
    this.#receipts.push(this.#paper.tearOff(true, this.#offset + 1))
  }

  #escPos(): ReadonlyMap<number, Reader> {
    return new Map<number, Reader>([
      [0x0a, () => ({ length: 1, run: () => this.#paper.endLine() })],
      [0x10, (bytes, at) => this.#status(bytes, at)],
      [0x1c, this.#table({ 38: [0], 46: [0], 33: [1], 87: [1], 83: [2] })],
      [
        0x1b,
        this.#table({
          64: [0, () => this.#reset()],
          97: [1, ([value = 0]) => this.#align(value, true)],
          69: [1, ([value = 0]) => this.#look({ bold: (value & 1) === 1 })],
          71: [1],
          33: [1],
          50: [0],
          51: [1],
          100: [1, ([lines = 0]) => this.#feed(lines)],
          74: [1],
        }),
      ],
      [0x1d, (bytes, at) => this.#groupSeparator(bytes, at)],
    ])
  }

  #escP2(): ReadonlyMap<number, Reader> {
    return new Map<number, Reader>([
      [0x0a, () => ({ length: 1, run: () => this.#paper.endLine() })],
      [0x0c, () => ({ length: 1, run: this.#tearOff })],
      [0x1c, this.#table({ 38: [0] })],
      [
        0x1b,
        this.#table({
          64: [0, () => this.#reset()],
          50: [0],
          67: [1],
          79: [0],
          120: [1],
          108: [1],
          97: [1, ([value = 0]) => this.#align(value, false)],
          69: [0, () => this.#look({ bold: true })],
          70: [0, () => this.#look({ bold: false })],
          71: [0],
          72: [0],
          87: [1, ([value = 0]) => this.#look({ width: value + 1 })],
          119: [1, ([value = 0]) => this.#look({ height: value + 1 })],
        }),
      ],
    ])
  }

  /** Commands of a second byte, how many parameters they have, and what they do. */
  #table(
    commands: Readonly<
      Record<number, readonly [parameters: number, run?: (parameters: Uint8Array) => void]>
    >,
  ): Reader {
    return (bytes, at) => {
      const code = bytes[at + 1]
      if (code === undefined) return 'more'
      const command = commands[code]
      if (!command) return this.#unknown(2, `Unknown command ${hex(bytes.subarray(at, at + 2))}`)
      const [count, run] = command
      const length = 2 + count
      if (bytes.length < at + length) return 'more'
      const parameters = bytes.slice(at + 2, at + length)
      return { length, run: () => run?.(parameters) }
    }
  }

  #groupSeparator(bytes: Uint8Array, at: number): Step | 'more' {
    switch (bytes[at + 1]) {
      case 0x56:
        return this.#cut(bytes, at)
      case 0x28:
        return this.#qrFunction(bytes, at)
      case 0x76:
        return this.#raster(bytes, at)
      default:
        return this.#table({
          33: [1, ([size = 0]) => this.#size(size)],
          76: [2],
          87: [2],
        })(bytes, at)
    }
  }

  #cut(bytes: Uint8Array, at: number): Step | 'more' {
    const mode = bytes[at + 2]
    if (mode === undefined) return 'more'
    const length = mode >= 0x41 ? 4 : 3
    if (bytes.length < at + length) return 'more'
    this.#paper.expectLineStart(this.#offset, 'A cut')
    return { length, run: this.#tearOff }
  }

  #qrFunction(bytes: Uint8Array, at: number): Step | 'more' {
    const [low, high, , code] = bytes.subarray(at + 3, at + 7)
    if (low === undefined || high === undefined || code === undefined) return 'more'
    const length = 5 + low + 256 * high
    if (bytes.length < at + length) return 'more'
    const parameters = bytes.slice(at + 7, at + length)
    const run = () => {
      if (code === 0x43) this.#qr.moduleSize = parameters[0] ?? 0
      else if (code === 0x50) this.#qr.payload = new TextDecoder().decode(parameters.subarray(1))
      else if (code === 0x51) this.#printStoredQrCode()
      else if (code !== 0x41 && code !== 0x45) this.#paper.fail(this.#offset, 'Unknown QR function')
    }
    return { length, run }
  }

  #printStoredQrCode(): void {
    this.#paper.expectLineStart(this.#offset, 'A QR code')
    this.#paper.addQrCode(this.#qr.payload, this.#qr.moduleSize)
  }

  #raster(bytes: Uint8Array, at: number): Step | 'more' {
    if (bytes.length < at + 8) return 'more'
    const [widthLow = 0, widthHigh = 0, heightLow = 0, heightHigh = 0] = bytes.subarray(at + 4)
    const width = widthLow + 256 * widthHigh
    const height = heightLow + 256 * heightHigh
    const length = 8 + width * height
    if (bytes.length < at + length) return 'more'
    const rows = Array.from({ length: height }, (_, row) =>
      bytes.slice(at + 8 + row * width, at + 8 + (row + 1) * width),
    )
    const run = () => {
      this.#paper.expectLineStart(this.#offset, 'An image')
      this.#paper.addBand(width * 8, rows, this.#offset)
    }
    return { length, run }
  }

  #status(bytes: Uint8Array, at: number): Step | 'more' {
    if (bytes.length < at + 3) return 'more'
    if (bytes[at + 1] !== 0x04) return this.#unknown(3, 'Unknown real-time command')
    // Asked between jobs, it belongs to none.
    const run = () => {
      this.#answer.push(STATUS_ANSWER)
      this.#offset -= 3
    }
    return { length: 3, run }
  }

  #look(changes: Partial<Style>): void {
    Object.assign(this.#paper.style, changes)
  }

  #reset(): void {
    this.#look({ align: 'left', bold: false, width: 1, height: 1 })
  }

  #align(value: number, needsLineStart: boolean): void {
    if (needsLineStart) this.#paper.expectLineStart(this.#offset, 'An alignment')
    this.#look({ align: value === 1 ? 'center' : value === 2 ? 'right' : 'left' })
  }

  #size(value: number): void {
    this.#look({ width: (value >> 4) + 1, height: (value & 7) + 1 })
  }

  #feed(lines: number): void {
    for (let line = 0; line < lines; line += 1) this.#paper.endLine()
  }
}

function hex(bytes: Iterable<number>): string {
  return [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join(' ')
}
