/** The device in the words of a run log, for those who look into a fault. */

import type { DeviceFacts } from '../../platform/deviceFacts'

export interface ExportDeviceDetails extends Omit<DeviceFacts, 'constants'> {
  /** Which code runs, where it can be replaced without a store. */
  readonly otaBundleId: string
  readonly brand?: string | undefined
  readonly manufacturer?: string | undefined
  readonly model?: string | undefined
  readonly androidRelease?: string | undefined
  readonly apiLevel?: number | undefined
  readonly systemName?: string | undefined
  readonly systemVersion?: string | undefined
  readonly iosModel?: string | undefined
}

export function getExportDeviceDetails(
  { constants, ...device }: DeviceFacts,
  otaBundleId: string,
): ExportDeviceDetails {
  const text = (key: string) => textOr(constants[key])
  const { platform, osVersion } = device
  if (platform === 'android') {
    return {
      ...device,
      otaBundleId,
      brand: text('Brand'),
      manufacturer: text('Manufacturer'),
      model: text('Model'),
      androidRelease: text('Release'),
      apiLevel: [osVersion, constants.Version].find((value) => typeof value === 'number'),
    }
  }
  if (platform === 'ios') {
    return {
      ...device,
      otaBundleId,
      systemName: text('systemName'),
      systemVersion: text('osVersion'),
      iosModel: text('model') ?? text('interfaceIdiom'),
    }
  }
  return { ...device, otaBundleId }
}

export function formatExportDeviceInfoText(details: ExportDeviceDetails, now = new Date()): string {
  const { screen } = details
  const lines: readonly (readonly [string, string | number | undefined])[] = [
    ['平台', details.platform],
    ['系统版本', details.osVersion],
    ['Android API Level', details.apiLevel],
    ['Android Release', details.androidRelease],
    ['品牌', details.brand],
    ['厂商', details.manufacturer],
    ['机型', details.model],
    ['系统', details.systemName],
    ['iOS 版本', details.systemVersion],
    ['设备', details.iosModel],
    ['屏幕尺寸', `${screen.width}x${screen.height}`],
    ['OTA Bundle', details.otaBundleId],
    ['报告时间', now.toLocaleString('zh-CN')],
  ]
  return lines
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([label, value]) => `${label}: ${value}`)
    .join('\n')
}

function textOr(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}
