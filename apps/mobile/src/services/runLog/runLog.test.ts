import { beforeEach, expect, it, vi } from 'vitest'
import { LogCollector } from '../../log/logCollector'
import { formatExportDeviceInfoText, getExportDeviceDetails } from './deviceDetails'
import { shareAppLogs } from './shareAppLogs'

const device = vi.hoisted(() => ({ isSharingBroken: false, told: [] as string[] }))

vi.mock('../../platform/alert', () => ({
  showAlert: async ({ title, message }: { title: string; message: string }) => {
    device.told.push(`${title} ${message}`)
  },
}))
vi.mock('../../platform/files', () => ({
  files: { writeText: async (name: string) => `file:///cache/${name}` },
}))
vi.mock('../../platform/shareFile', () => ({
  shareFile: async ({ address }: { address: string }) => {
    if (device.isSharingBroken) throw new Error('no application takes it')
    device.told.push(address)
  },
}))

const screen = { width: 360.5, height: 740 }

beforeEach(() => {
  LogCollector.init()
  device.told.length = 0
})

it('describes each kind of device by what its system tells', () => {
  const constants = {
    Model: 'P30',
    Release: '12',
    Manufacturer: 'Z',
    Version: 31,
    osVersion: '18.1',
  }
  const now = new Date(2026, 11, 17, 9, 30)
  const describe = (platform: string, osVersion: number | string) =>
    formatExportDeviceInfoText(
      getExportDeviceDetails({ platform, osVersion, screen, constants }, 'b1'),
      now,
    ).split('\n')
  const tail = ['屏幕尺寸: 360.5x740', 'OTA Bundle: b1', `报告时间: ${now.toLocaleString('zh-CN')}`]
  expect(describe('android', 0)).toEqual([
    '平台: android',
    '系统版本: 0',
    'Android API Level: 0',
    'Android Release: 12',
    '厂商: Z',
    '机型: P30',
    ...tail,
  ])
  expect(describe('ios', '18.1')).toEqual([
    '平台: ios',
    '系统版本: 18.1',
    'iOS 版本: 18.1',
    ...tail,
  ])
})

it('shares the log as a file and says how much it is, or that it failed', async () => {
  vi.setSystemTime('2026-12-17T17:30:09.123Z')
  LogCollector.headWith(() => 'x'.repeat(1535))
  await shareAppLogs()
  device.isSharingBroken = true
  await shareAppLogs()
  expect(device.told).toEqual([
    'file:///cache/corvane-logs-2026-12-17T17-30-09-123Z.txt',
    '已打开分享 共 0 条日志（约 2 KB），请选择应用发送 .txt 文件。',
    '导出失败 分享日志文件时出错，请重试',
  ])
  vi.useRealTimers()
})
