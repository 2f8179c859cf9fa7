/**
 * A printer made of software, on this machine only. One port takes print data as real printers do; a browser, which
 * can't send that, may speak WebSocket to it, and gets a page with the receipts.
 */

import { createServer as createHttpServer } from 'node:http'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { WebSocketServer } from 'ws'
import { PrinterDecoder } from './decoder'
import { drawReceipt } from './draw'
import { PRINTER_MODELS, type PrinterModelName } from './models'
import type { PrintedReceipt } from './paper'

export interface PrinterFaults {
  /** Takes data and never says that it is there. */
  isSilent?: boolean
  /** The paper is out. */
  stopsReading?: boolean
  /** The plug is pulled after so many bytes. */
  dropsAfterBytes?: number | undefined
}

export interface VirtualPrinter {
  readonly port: number
  readonly receipts: readonly PrintedReceipt[]
  readonly faults: PrinterFaults
  readonly connectionCount: () => number
  /** Waits until it has printed so many. */
  readonly waitForReceipts: (count: number) => Promise<readonly PrintedReceipt[]>
  /** Breaks all connections, like a switch. */
  readonly close: () => Promise<void>
}

const KEPT_RECEIPTS = 50
const WAIT_MS = 15_000

interface Link {
  readonly send: (bytes: Uint8Array) => void
  readonly pause: () => void
  readonly drop: () => void
}

export async function startVirtualPrinter(
  model: PrinterModelName,
  wantedPort = 0,
): Promise<VirtualPrinter> {
  const receipts: PrintedReceipt[] = []
  const faults: PrinterFaults = {}
  const links = new Set<Link>()
  const sockets = new Set<Socket>()

  const accept = (link: Link) => {
    links.add(link)
    const decoder = new PrinterDecoder(PRINTER_MODELS[model])
    let byteCount = 0
    const keep = (printed: readonly PrintedReceipt[]) => {
      receipts.push(...printed)
      receipts.splice(0, receipts.length - KEPT_RECEIPTS)
    }
    return {
      onData: (bytes: Uint8Array) => {
        if (faults.stopsReading) return link.pause()
        const { dropsAfterBytes = Number.POSITIVE_INFINITY } = faults
        const taken = bytes.subarray(0, Math.max(0, dropsAfterBytes - byteCount))
        byteCount += taken.length
        const decoded = decoder.push(taken)
        keep(decoded.receipts)
        if (decoded.answer.length > 0 && !faults.isSilent) link.send(decoded.answer)
        if (taken.length < bytes.length) link.drop()
      },
      onClose: () => {
        links.delete(link)
        keep(decoder.end())
      },
    }
  }

  const webSockets = new WebSocketServer({ noServer: true })
  const web = createHttpServer((_request, response) => {
    response.setHeader('content-type', 'text/html; charset=utf-8')
    response.end(drawPage(model, receipts))
  })
  web.on('upgrade', (request, socket, head) => {
    webSockets.handleUpgrade(request, socket, head, (webSocket) => {
      const connection = accept({
        send: (bytes) => webSocket.send(bytes),
        pause: () => webSocket.pause(),
        drop: () => webSocket.terminate(),
      })
      webSocket.on('message', (data) => {
        if (data instanceof Buffer) connection.onData(data)
      })
      webSocket.on('close', () => connection.onClose())
    })
  })

  const server = createServer((socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket)).on('error', () => {})
    const connection = accept({
      send: (bytes) => socket.write(bytes),
      pause: () => socket.pause(),
      drop: () => socket.resetAndDestroy(),
    })
    socket.on('close', () => connection.onClose())
    socket.once('data', (first) => {
      if (first.subarray(0, 4).toString('latin1') === 'GET ') {
        connection.onClose()
        socket.pause()
        web.emit('connection', socket)
        socket.unshift(first)
        socket.resume()
        return
      }
      connection.onData(first)
      socket.on('data', (bytes) => connection.onData(bytes))
    })
  })
  await new Promise<void>((listening, fail) => {
    server.once('error', fail).listen(wantedPort, '127.0.0.1', listening)
  })

  return {
    port: (server.address() as AddressInfo).port,
    receipts,
    faults,
    connectionCount: () => links.size,
    async waitForReceipts(count) {
      const end = Date.now() + WAIT_MS
      while (receipts.length < count) {
        if (Date.now() > end)
          throw new Error(`${receipts.length} of ${count} receipts were printed`)
        await wait(10)
      }
      return receipts
    },
    async close() {
      const closed = new Promise((done) => server.close(done))
      for (const socket of sockets) socket.resetAndDestroy()
      await closed
    },
  }
}

function drawPage(model: PrinterModelName, receipts: readonly PrintedReceipt[]): string {
  const pictures = [...receipts]
    .reverse()
    .map((receipt) => drawReceipt(receipt, PRINTER_MODELS[model]))
  return `<!doctype html><meta http-equiv="refresh" content="2"><title>${model}</title>
<body style="margin:24px;background:#ddd;font-family:monospace;display:flex;flex-wrap:wrap;gap:24px;align-items:flex-start">
${pictures.join('\n') || 'Nothing printed yet'}`
}
