import TcpSocket from 'react-native-tcp-socket'
import type { OpenSocket } from './types'

/** Android tries two addresses at a time: two where nobody answers would hold up all others for minutes. */
const CONNECT_MS = 5_000

export const openSocket: OpenSocket = ({ ipAddress, port }, { onOpen, onData, onClose }) => {
  let failure: Error | undefined
  const address = { host: ipAddress, port, connectTimeout: CONNECT_MS }
  const socket = TcpSocket.createConnection(address, onOpen)
  socket.setNoDelay(true)
  socket.on('data', (data) => onData(typeof data === 'string' ? textBytes(data) : data))
  socket.on('error', (error) => {
    failure = error instanceof Error ? error : new Error(String(error))
  })
  socket.on('close', () => onClose(failure))
  return {
    write: (bytes) =>
      new Promise((resolve, reject) => {
        socket.write(bytes, undefined, (error) => (error ? reject(error) : resolve()))
      }),
    end: () => void socket.end(),
    destroy: () => void socket.destroy(),
  }
}

function textBytes(text: string): Uint8Array {
  return Uint8Array.from(text, (character) => character.charCodeAt(0))
}
