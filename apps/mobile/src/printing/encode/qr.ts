/** QR codes as printers take them: as an image, which all of them can, or as a text for their own QR function. */

import QRCode from 'qrcode'
import type { PaperSize } from '../paper/templates'

/**
 * rasterAt in graphicCommands.ts knows an image by these same three bytes, so the two must change
 * together.
 */
const GS_RASTER = [0x1d, 0x76, 0x30] as const
const QR_RASTER_BAND_HEIGHT = 16
/**
 * The QR standard asks for four blank modules on each side; scanners use them to find the edge of
 * the code.
 */
const QR_RASTER_QUIET_MODULES = 4
/**
 * fitScale goes no lower even where the room is too small, which is why encodeQrRasterRow checks
 * the width again afterwards.
 */
const LEAST_SCALE = 2

const PAPER_WIDTH_DOTS: Readonly<Record<PaperSize, number>> = {
  '58mm': 384,
  '80mm': 576,
  '110mm': 832,
}

export interface QrRasterLayout {
  readonly paperDots: number
  /** Dots for each module, if the paper is wide enough. */
  readonly moduleScale: number
}

export interface QrRaster {
  readonly bytes: readonly number[]
  readonly widthDots: number
  readonly heightDots: number
  readonly bandCount: number
  /** Blank dots left of the first code. */
  readonly leftPadDots: number
  readonly moduleScale: number
  readonly version: number
}

export function paperWidthDots(paperSize: PaperSize): number {
  return PAPER_WIDTH_DOTS[paperSize]
}

/**
 * Whole dots from 3 to 8: 5.9 becomes 5, 2 becomes 3, 12 becomes 8, and a missing scale is 5.
 */
export function clampQrModuleScale(scale = 5): number {
  return Math.min(8, Math.max(3, Math.floor(scale)))
}

/** In the middle of the paper. Fails for a text that no QR code can hold. */
export function encodeQrRaster(text: string, { paperDots, moduleScale }: QrRasterLayout): QrRaster {
  const symbol = createSymbol(text)
  const paper = wholeBytes(paperDots)
  const scale = fitScale(symbol, moduleScale, paper)
  const side = sideOf(symbol) * scale
  // The blank dots on the left are part of the image; those on the right are left out. On 384 dots
  // a code of 29 modules at scale 5 has a side of (29 + 8) * 5 = 185, so left is 99 and the image
  // is 284 dots wide, rounded up to 288.
  const left = Math.max(0, Math.floor((paper - side) / 2))
  return toRaster([{ symbol, left }], scale, wholeBytes(left + side))
}

/** Side by side, at one size. Fails where the paper is too narrow for both. */
export function encodeQrRasterRow(
  leftText: string,
  rightText: string,
  { paperDots, moduleScale }: QrRasterLayout,
): QrRaster {
  // The first pass only finds out which version each text needs. Both are then drawn in the larger
  // one, since one scale and the height of the first code serve for the whole image.
  const version = Math.max(createSymbol(leftText).version, createSymbol(rightText).version)
  const left = createSymbol(leftText, version)
  const right = createSymbol(rightText, version)
  const half = Math.floor(wholeBytes(paperDots) / 2)
  const scale = fitScale(left, moduleScale, half)
  const side = sideOf(left) * scale
  // On 384 dots each half has 192. At the least scale of 2 a code of 85 modules takes 186 and
  // fits, but one of 89 takes 194 and would run into its neighbour.
  if (side > half) throw new Error('Two QR codes of this length are too wide for the paper')
  const pad = Math.floor((half - side) / 2)
  const squares = [
    { symbol: left, left: pad },
    { symbol: right, left: half + pad },
  ]
  return toRaster(squares, scale, wholeBytes(paperDots))
}

export interface NativeQrOptions {
  readonly moduleSize?: number
  readonly model?: 1 | 2
  readonly includeModelSelect?: boolean
}

/** For the QR function of the printer itself. */
export function buildNativeQrCommand(
  payload: readonly number[],
  { moduleSize = 6, model = 2, includeModelSelect = true }: NativeQrOptions = {},
): readonly number[] {
  const size = Math.min(16, Math.max(1, Math.round(moduleSize)))
  // The length covers all that follows the two length bytes: the payload and the three bytes 0x31,
  // 0x50 and 0x30 before it.
  const stored = payload.length + 3
  // The order matters: model, module size and error correction are set before the text is stored,
  // and the last function prints what has been stored.
  return [
    ...(includeModelSelect ? qrFunction(0x41, [0x30 + model, 0], 4) : []),
    ...qrFunction(0x43, [size], 3),
    ...qrFunction(0x45, [MEDIUM_CORRECTION], 3),
    ...qrFunction(0x50, [0x30, ...payload], stored),
    ...qrFunction(0x51, [0x30], 3),
  ]
}

/**
 * The same level as the 'M' that createSymbol asks for, so both ways of printing bear the same
 * damage.
 */
const MEDIUM_CORRECTION = 0x31

/**
 * The length must be two more than the number of parameters, as 3 for one and 4 for two. A
 * printer, and qrFunctionAt too, relies on it to find where the command ends.
 */
function qrFunction(code: number, parameters: readonly number[], length: number) {
  return [0x1d, 0x28, 0x6b, length & 0xff, length >> 8, 0x31, code, ...parameters]
}

interface QrSymbol {
  readonly version: number
  readonly size: number
  readonly isDark: (row: number, column: number) => boolean
}

/**
 * Without a version the library takes the smallest that holds the text; it throws if the text
 * doesn't fit.
 */
function createSymbol(text: string, version?: number): QrSymbol {
  const { modules, version: used } = QRCode.create(text, {
    errorCorrectionLevel: 'M',
    ...(version !== undefined && { version }),
  })
  const isDark = (row: number, column: number) => modules.get(row, column) !== 0
  return { version: used, size: modules.size, isDark }
}

/** In modules, with the blank ones around it. */
function sideOf({ size }: QrSymbol): number {
  return size + 2 * QR_RASTER_QUIET_MODULES
}

function fitScale(symbol: QrSymbol, wanted: number, room: number): number {
  return Math.max(LEAST_SCALE, Math.min(wanted, 8, Math.floor(room / sideOf(symbol))))
}

interface PlacedSymbol {
  readonly symbol: QrSymbol
  readonly left: number
}

function toRaster(squares: readonly PlacedSymbol[], scale: number, widthDots: number): QrRaster {
  const [first] = squares
  if (!first) throw new Error('An image needs a QR code')
  const heightDots = sideOf(first.symbol) * scale
  // Each module row is repeated scale times. At scale 5 the dot rows 0 to 19 give the module rows
  // -4 to -1, which packRow leaves blank, and dot row 20 begins the code.
  const rows = Array.from({ length: heightDots }, (_, dotRow) =>
    packRow(squares, Math.floor(dotRow / scale) - QR_RASTER_QUIET_MODULES, scale, widthDots),
  )
  const bytes: number[] = []
  // Each band is an image command with its own header, and the last may be lower: 185 rows make
  // eleven bands of 16 and one of 9. The width is sent in bytes, the height in dots.
  for (let top = 0; top < heightDots; top += QR_RASTER_BAND_HEIGHT) {
    const band = rows.slice(top, top + QR_RASTER_BAND_HEIGHT)
    bytes.push(...GS_RASTER, 0, ...lowFirst(widthDots / 8), ...lowFirst(band.length))
    for (const row of band) bytes.push(...row)
  }
  const bandCount = Math.ceil(heightDots / QR_RASTER_BAND_HEIGHT)
  const { left: leftPadDots, symbol } = first
  const { version } = symbol
  return { bytes, widthDots, heightDots, bandCount, leftPadDots, moduleScale: scale, version }
}

/** Eight dots a byte, the leftmost one first. */
function packRow(
  squares: readonly PlacedSymbol[],
  row: number,
  scale: number,
  widthDots: number,
): readonly number[] {
  // widthDots must be a multiple of 8, or the array would get a fractional length and throw;
  // callers round with wholeBytes.
  const bytes = new Array<number>(widthDots / 8).fill(0)
  for (const { symbol, left } of squares) {
    if (row < 0 || row >= symbol.size) continue
    const begin = left + QR_RASTER_QUIET_MODULES * scale
    for (let dot = 0; dot < symbol.size * scale; dot += 1) {
      // The byte is x / 8 and the bit counts from the left: dot 13 is 0x04 in byte 1. Dots are
      // joined with OR to keep those already set in the same byte.
      const x = begin + dot
      if (symbol.isDark(row, Math.floor(dot / scale)))
        bytes[x >> 3] = (bytes[x >> 3] ?? 0) | (0x80 >> (x & 7))
    }
  }
  return bytes
}

function wholeBytes(dots: number): number {
  return Math.ceil(dots / 8) * 8
}

function lowFirst(value: number): readonly [low: number, high: number] {
  return [value & 0xff, value >> 8]
}
