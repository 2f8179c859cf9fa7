import { expect, it, vi } from 'vitest'
import type { ApplicationState } from '../../platform/appState'
import { openTestScreen } from '../../platform/testScreen'
import { providePrinterPorts } from '../link/ports'
import { testPorts } from '../link/testPorts'
import { useSppDiscovery } from './useSppDiscovery'

const phone = vi.hoisted(() => ({ tell: (_: ApplicationState) => {} }))
vi.mock('../../platform/appState', () => ({
  watchAppState(listener: typeof phone.tell) {
    phone.tell = listener
    return () => {}
  },
}))

it('asks once to switch Bluetooth on: each answer brings the application back to the front', async () => {
  const isEnabled = vi.fn(async () => false)
  const requestEnabled = vi.fn(async () => false)
  const getBondedDevices = async () => [{ address: '00:11', name: 'MPT-II' }]
  const spp = { ...testPorts.spp, isEnabled, requestEnabled, getBondedDevices }
  providePrinterPorts({ ...testPorts, spp })
  const screen = openTestScreen(useSppDiscovery)
  await screen.until(({ error }) => error === '请先开启系统蓝牙')
  phone.tell('active')
  await vi.waitFor(() => expect(isEnabled).toHaveBeenCalledTimes(2))
  isEnabled.mockResolvedValue(true)
  phone.tell('active')
  await screen.until(({ devices, error }) => devices.length === 1 && error === null)
  expect(requestEnabled).toHaveBeenCalledOnce()
})
