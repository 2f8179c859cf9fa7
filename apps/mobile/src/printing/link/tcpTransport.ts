/** A printer on the network stays connected between jobs. */

import { createLogger } from '../../log/logger'
import type { Endpoint, PrinterSocket } from '../../platform/printer/types'
import { waitAtMost } from '../../services/tasks/waitAtMost'
import type { TcpPrinter } from '../savedPrinter'
import { getSavedPrinter, usePrinterStore } from '../store'
import { chunkBytes } from './chunks'
import { printerPorts } from './ports'
import { createSignal, within } from './timing'
import type { PrinterTransport } from './transport'

const CONNECT_MS = 4_000
/** Without progress: a printer that warms up or waits for paper takes its time. */
const WRITE_MS = 20_000
const CLOSE_MS = 2_000
const PIECE_SIZE = 4_096
const CONFIRM_MS = 10_000
const SILENCE_MS = 1_500

/** "Are you there?", which ESC/POS printers answer at once, whatever else they do. */
export const STATUS_REQUEST = Uint8Array.of(0x10, 0x04, 0x01)

const logger = createLogger('TcpTransportAdapter')

interface Link {
  readonly endpoint: Endpoint
  readonly socket: PrinterSocket
  readonly closed: Promise<void>
  isOpen: boolean
  /** Since the last write began: an answer may come before anybody waits for it. */
  received: Uint8Array[]
  onReceived?: (() => void) | undefined
}

export class TcpTransportAdapter implements PrinterTransport<TcpPrinter> {
  #link: Link | undefined

  /** Hears that the printer has hung up by itself, and for how long it had been connected. */
  onLost: ((connectedMs: number) => void) | undefined

  async connect({ ipAddress, port }: TcpPrinter): Promise<void> {
    await this.disconnect()
    const link = openLink({ ipAddress, port })
    this.#link = link
    try {
      await within(CONNECT_MS, 'ETIMEDOUT: connect timeout', link.opened)
    } catch (error) {
      link.socket.destroy()
      if (this.#link === link) this.#link = undefined
      throw error
    }
    const begin = Date.now()
    void link.closed.then(() => {
      if (this.#link === link) this.onLost?.(Date.now() - begin)
    })
  }

  async disconnect(): Promise<void> {
    const link = this.#link
    this.#link = undefined
    if (!link?.isOpen) return
    link.socket.end()
    await within(CLOSE_MS, 'The connection did not close', link.closed).catch((error: unknown) => {
      logger.info('A connection is dropped', error)
      link.socket.destroy()
    })
  }

  /** To this printer: another one's open connection doesn't count. */
  isConnected(printer?: TcpPrinter): boolean {
    const link = this.#link
    return link?.isOpen === true && (!printer || isAt(link.endpoint, printer))
  }

  async write(bytes: Uint8Array, printer: TcpPrinter): Promise<void> {
    const link = this.#link
    if (!link || !this.isConnected(printer)) throw new Error('The printer is not connected')
    link.received = []
    const closed = link.closed.then(() => {
      throw new Error('ECONNRESET: the connection closed during a write')
    })
    closed.catch(() => {})
    for (const piece of chunkBytes(bytes, PIECE_SIZE)) {
      const written = Promise.race([link.socket.write(piece), closed])
      await within(WRITE_MS, 'Write timeout', written).catch((error: unknown) => {
        link.socket.destroy()
        throw error
      })
    }
  }

  /**
   * The system takes a whole receipt over at once, also for a printer that reads nothing more. One that has ever
   * answered, on whichever connection, answers again when it has read everything.
   */
  async confirm(printer: TcpPrinter): Promise<void> {
    const link = this.#link
    if (printer.deviceKind === 'escp2' || !link) return
    await this.write(STATUS_REQUEST, printer)
    if ((await this.readOnce(printer.answers ? CONFIRM_MS : SILENCE_MS)) !== null) return
    if (!link.isOpen) throw new Error('ECONNRESET: the connection closed during a write')
    if (printer.answers) throw new Error('The printer reads no more data')
  }

  /** The next answer, or one that came since the last write began. */
  async readOnce(timeoutMs: number): Promise<Uint8Array | null> {
    const link = this.#link
    if (!link) return null
    const arrival = new Promise<void>((arrived) => {
      link.onReceived = arrived
      if (link.received.length > 0) arrived()
    })
    await waitAtMost(timeoutMs, Promise.race([arrival, link.closed]))
    link.onReceived = undefined
    return link.received.shift() ?? null
  }
}

function openLink(endpoint: Endpoint): Link & { readonly opened: Promise<void> } {
  const opening = createSignal()
  const closing = createSignal()
  const link: Link & { opened: Promise<void> } = {
    endpoint,
    opened: opening.promise,
    closed: closing.promise,
    isOpen: false,
    received: [],
    socket: printerPorts().openSocket(endpoint, {
      onOpen: () => {
        link.isOpen = true
        opening.resolve()
      },
      onData: (bytes) => {
        link.received.push(bytes)
        keepAnswering(endpoint)
        link.onReceived?.()
      },
      onClose: (error) => {
        link.isOpen = false
        opening.reject(error ?? new Error('ECONNRESET: the connection closed'))
        closing.resolve()
      },
    }),
  }
  return link
}

function keepAnswering(endpoint: Endpoint): void {
  const saved = getSavedPrinter()
  if (saved?.connectionType !== 'tcp' || saved.answers || !isAt(endpoint, saved)) return
  usePrinterStore.getState().setDefaultPrinter({ ...saved, answers: true })
}

function isAt({ ipAddress, port }: Endpoint, printer: Endpoint): boolean {
  return ipAddress === printer.ipAddress && port === printer.port
}
