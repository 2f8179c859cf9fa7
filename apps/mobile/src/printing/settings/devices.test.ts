import { expect, it } from 'vitest'
import { toNetworkPrinter } from '../link/discovery'
import type { SppDevice } from '../link/spp'
import { mergeSppDevices, parseTypedPrinter } from './devices'

const device = (address: string, name: string, bonded: boolean): SppDevice => ({
  address,
  id: address,
  name,
  bonded,
  rssi: null,
  type: 'CLASSIC',
})

it('lists paired devices first, under the names that the user gave them', () => {
  const paired = [device('1', '打印机A', true)]
  const nearby = [device('2', '', false), device('1', 'BT-77', false)]
  expect(mergeSppDevices(paired, nearby).map(({ name }) => name)).toEqual(['打印机A', '2'])
  const renamed = [device('1', '前台', true)]
  expect(mergeSppDevices(paired, renamed).map(({ name }) => name)).toEqual(['前台'])
})

it.each([
  [{ name: 'XP-80', port: 9100, addresses: ['fe80::1', '192.168.1.9'] }, 'XP-80 192.168.1.9:9100'],
  [
    { name: '', port: 9101, addresses: ['192.168.1.9'] },
    'WiFi 打印机 192.168.1.9 192.168.1.9:9101',
  ],
  // An office printer, which takes no plain data.
  [{ name: 'Laser', port: 631, addresses: ['192.168.1.9'] }, undefined],
  [{ name: 'XP-80', port: 9100, addresses: [] }, undefined],
])('%j in the network is the printer %s', (service, shown) => {
  const printer = toNetworkPrinter(service)
  expect(printer && `${printer.deviceName} ${printer.ipAddress}:${printer.port}`).toBe(shown)
})

it.each([
  [' 192.168.1.100 ', '9100', true],
  ['192.168.1', '9100', false],
  ['192.168.1.300', '9100', false],
  ['192.168.1.1', '0', false],
  ['printer.local', '9100', false],
])('takes %j and port %s as an address: %s', (address, port, isTaken) => {
  expect(parseTypedPrinter(address, port) !== undefined).toBe(isTaken)
})
