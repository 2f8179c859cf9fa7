import { ENDPOINTS } from '@corvane/shared/records'
import { getRuntimeConfig } from '../../services/config/runtimeConfig'
import type { Connection, ConnectionEvents } from './jpushClient'

export function connectToHints({ onOpen, onMessage, onClose }: ConnectionEvents): Connection {
  const socket = new WebSocket(
    getRuntimeConfig().apiBaseUrl.replace(/^http/, 'ws') + ENDPOINTS.hints.root,
  )
  socket.onopen = onOpen
  socket.onmessage = ({ data }) => onMessage(data)
  socket.onclose = onClose
  return { send: (text) => socket.send(text), close: () => socket.close() }
}
