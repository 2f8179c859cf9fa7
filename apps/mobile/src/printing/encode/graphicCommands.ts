/** QR codes and images among the bytes of a job: a printer takes its time for them. */

export interface GraphicCommand {
  readonly kind: 'qr-store' | 'qr-print' | 'qr-setup' | 'raster'
  readonly start: number
  /** After its last byte. */
  readonly end: number
}

/** An image may hold bytes that look like a command: it is passed over as a whole. */
export function findEscPosGraphicCommands(bytes: Uint8Array): readonly GraphicCommand[] {
  const found: GraphicCommand[] = []
  let position = 0
  while (position < bytes.length) {
    const command = qrFunctionAt(bytes, position) ?? rasterAt(bytes, position)
    if (command) found.push(command)
    position = command?.end ?? position + 1
  }
  return found
}

function qrFunctionAt(bytes: Uint8Array, start: number): GraphicCommand | undefined {
  const [first, second, third, low = 0, high = 0, , code] = bytes.subarray(start, start + 7)
  const length = low + 256 * high
  const end = start + 5 + length
  const isCommand = first === 0x1d && second === 0x28 && third === 0x6b
  if (!isCommand || length < 2 || end > bytes.length) return undefined
  const kind = code === 0x50 ? 'qr-store' : code === 0x51 ? 'qr-print' : 'qr-setup'
  return { kind, start, end }
}

function rasterAt(bytes: Uint8Array, start: number): GraphicCommand | undefined {
  const head = bytes.subarray(start, start + 8)
  const [first, second, third, , widthLow = 0, widthHigh = 0, heightLow = 0, heightHigh = 0] = head
  const size = (widthLow + 256 * widthHigh) * (heightLow + 256 * heightHigh)
  const end = start + 8 + size
  const isCommand = first === 0x1d && second === 0x76 && third === 0x30 && head.length === 8
  return isCommand && size > 0 && end <= bytes.length ? { kind: 'raster', start, end } : undefined
}
