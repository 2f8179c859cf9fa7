import type { OpenSocket } from './types'

/**
 * A browser reaches no printer. It can reach the virtual one on this machine, which also speaks WebSocket: a real
 * one would print the request.
 */
export const openSocket: OpenSocket = ({ ipAddress, port }, { onOpen, onData, onClose }) => {
  if (!THIS_MACHINE.has(ipAddress)) {
    queueMicrotask(() => onClose(new Error('EHOSTUNREACH: a browser reaches no printer')))
    return { write: () => Promise.resolve(), end: () => {}, destroy: () => {} }
  }
  const socket = new WebSocket(`ws://127.0.0.1:${port}`)
  let isOpen = false
  socket.binaryType = 'arraybuffer'
  socket.onopen = () => {
    isOpen = true
    onOpen()
  }
  socket.onmessage = ({ data }) => {
    if (data instanceof ArrayBuffer) onData(new Uint8Array(data))
  }
  socket.onclose = () => onClose(isOpen ? undefined : new Error('ECONNREFUSED'))
  return {
    write: async (bytes) => {
      socket.send(new Uint8Array(bytes))
      while (socket.bufferedAmount > 0) await new Promise((done) => setTimeout(done, 5))
    },
    end: () => socket.close(),
    destroy: () => socket.close(),
  }
}

const THIS_MACHINE: ReadonlySet<string> = new Set(['127.0.0.1', 'localhost'])
