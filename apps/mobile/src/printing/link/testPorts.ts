/** For tests: real connections to virtual printers, and a phone without Bluetooth. */

import { connect } from 'node:net'
import { ble } from '../../platform/printer/ble.web'
import { spp } from '../../platform/printer/spp.web'
import type { OpenSocket } from '../../platform/printer/types'
import type { TcpPrinter } from '../savedPrinter'
import type { LinkPorts } from './ports'

export const testPorts: LinkPorts = {
  openSocket: openNodeSocket(),
  ble,
  spp,
  browseServices: () => () => {},
  device: {
    system: 'android',
    androidApiLevel: 33,
    checkPermission: async () => 'granted',
    requestPermission: async () => 'granted',
  },
  watchConnection: () => () => {},
  watchAppState: () => () => {},
  confirmPermissionPurpose: async () => true,
}

export function printerAt(port: number, changes: Partial<TcpPrinter> = {}): TcpPrinter {
  return {
    connectionType: 'tcp',
    deviceName: '前台',
    ipAddress: '127.0.0.1',
    port,
    textEncoding: 'gb18030',
    ...changes,
  }
}

function openNodeSocket(): OpenSocket {
  return ({ ipAddress: host, port }, { onOpen, onData, onClose }) => {
    let failure: Error | undefined
    const socket = connect({ host, port }, onOpen)
    socket.on('data', onData)
    socket.on('error', (error) => {
      failure = error
    })
    socket.on('close', () => onClose(failure))
    return {
      write: (bytes) =>
        new Promise((resolve, reject) => {
          socket.write(bytes, (error) => (error ? reject(error) : resolve()))
        }),
      end: () => socket.end(),
      destroy: () => socket.destroy(),
    }
  }
}
