import { showAlert } from '../../platform/alert'
import { printerPorts } from '../link/ports'

/** For who has found no printer. Many iPhone users look for it in the system's settings, where it never appears. */
export async function showIOSBluetoothPairingInstructions(): Promise<void> {
  const { device, spp } = printerPorts()
  if (device.system !== 'ios') return
  const openSettings = { text: '打开设置' }
  const answer = await showAlert({
    title: '蓝牙打印机',
    message: [
      'BLE 打印机通常不需要在系统设置中配对。如果扫描不到设备，请确保：',
      '',
      '1. 打印机已开机',
      '2. 打印机在蓝牙范围内',
      '3. 已授予蓝牙权限',
    ].join('\n'),
    buttons: [{ text: '知道了', style: 'cancel' }, openSettings],
  })
  if (answer?.text === openSettings.text) await spp.openSettings()
}
