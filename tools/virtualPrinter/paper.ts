/** What stands on a receipt, line by line, and what a real printer would have choked on. */

import { columnsOf } from './columns'

export interface PaperRoll {
  readonly columns: number
  /** 0 for printers without images. */
  readonly dots: number
}

export interface PrintedLine {
  readonly text: string
  /** Taken on the paper, double width counted twice. */
  readonly columns: number
  readonly align: 'left' | 'center' | 'right'
  readonly bold: boolean
  readonly width: number
  readonly height: number
  /** Went on from the line before, which had no more room. */
  readonly wrapped: boolean
}

export interface PrintedImage {
  readonly widthDots: number
  readonly rows: readonly Uint8Array[]
}

export type PrintedItem =
  | ({ readonly kind: 'line' } & PrintedLine)
  | ({ readonly kind: 'image' } & PrintedImage)
  | { readonly kind: 'qr'; readonly payload: string; readonly moduleSize: number }

export interface PrintError {
  readonly offset: number
  readonly message: string
}

export interface PrintedReceipt {
  /** False when the connection ended before the cut. */
  readonly complete: boolean
  readonly byteCount: number
  readonly items: readonly PrintedItem[]
  readonly errors: readonly PrintError[]
}

export interface Style {
  align: PrintedLine['align']
  bold: boolean
  width: number
  height: number
}

interface Piece {
  readonly text: string
  readonly width: number
}

/** Takes what the decoders read and lays it out as paper would. */
export class Paper {
  readonly style: Style = { align: 'left', bold: false, width: 1, height: 1 }
  #items: PrintedItem[] = []
  #errors: PrintError[] = []
  #line: Piece[] = []
  #lineStyle: Style | undefined
  #isWrapped = false
  readonly #roll: PaperRoll

  constructor(roll: PaperRoll) {
    this.#roll = roll
  }

  get isLineOpen(): boolean {
    return this.#line.length > 0
  }

  get isEmpty(): boolean {
    return this.#items.length === 0 && this.#errors.length === 0 && !this.isLineOpen
  }

  write(character: string): void {
    const { width } = this.style
    const taken = this.#line.reduce((sum, piece) => sum + columnsOf(piece.text) * piece.width, 0)
    if (taken + columnsOf(character) * width > this.#roll.columns) {
      this.endLine()
      this.#isWrapped = true
    }
    this.#lineStyle ??= { ...this.style }
    this.#line.push({ text: character, width })
  }

  endLine(): void {
    const look = this.#lineStyle ?? this.style
    this.#items.push({
      kind: 'line',
      text: this.#line.map(({ text }) => text).join(''),
      columns: this.#line.reduce((sum, piece) => sum + columnsOf(piece.text) * piece.width, 0),
      ...look,
      wrapped: this.#isWrapped,
    })
    this.#line = []
    this.#lineStyle = undefined
    this.#isWrapped = false
  }

  /** Bands that follow each other make one image. */
  addBand(widthDots: number, rows: readonly Uint8Array[], offset: number): void {
    if (widthDots > this.#roll.dots) this.fail(offset, `An image of ${widthDots} dots is cut off`)
    const last = this.#items.at(-1)
    if (last?.kind === 'image' && last.widthDots === widthDots) {
      this.#items[this.#items.length - 1] = { ...last, rows: [...last.rows, ...rows] }
    } else {
      this.#items.push({ kind: 'image', widthDots, rows })
    }
  }

  addQrCode(payload: string, moduleSize: number): void {
    this.#items.push({ kind: 'qr', payload, moduleSize })
  }

  /** Alignment, images and cuts have no effect in the middle of a line. */
  expectLineStart(offset: number, what: string): void {
    if (this.isLineOpen) this.fail(offset, `${what} in the middle of a line`)
  }

  fail(offset: number, message: string): void {
    this.#errors.push({ offset, message })
  }

  tearOff(complete: boolean, byteCount: number): PrintedReceipt {
    if (this.isLineOpen) this.endLine()
    const receipt = { complete, byteCount, items: this.#items, errors: this.#errors }
    this.#items = []
    this.#errors = []
    return receipt
  }
}
