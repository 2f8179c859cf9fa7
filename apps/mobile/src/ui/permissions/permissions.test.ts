import type { Permission } from '@corvane/shared/records'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { filterByPermission, type PermissionEntry } from './filterByPermission'
import { guardAction } from './guardAction'
import { PermissionService } from './PermissionService'

/** The phone and its user: what the system says, what the user answers, what both were asked. */
const phone = vi.hoisted(() => ({
  status: 'denied',
  afterAsking: 'granted',
  answer: '继续',
  log: [] as string[],
}))

vi.mock('../../platform/permissions', () => ({
  systemPermissions: {
    check: async () => phone.status,
    request: async () => {
      phone.log.push('system asked')
      return phone.afterAsking
    },
    openSettings: async () => {},
  },
}))

vi.mock('../../platform/alert', () => ({
  showAlert: async (alert: {
    title: string
    message: string
    buttons?: readonly { text: string }[]
  }) => {
    const words = alert.buttons?.map(({ text }) => text).join('/') ?? ''
    phone.log.push(`${alert.title} ${words}`.trim())
    return alert.buttons?.find(({ text }) => text === phone.answer) ?? null
  },
}))

beforeEach(() => {
  phone.log.length = 0
})

const PURPOSE = '需要相机权限 暂不/继续'
const SETTINGS = '需要相机权限 取消/去设置'

describe('the camera', () => {
  test.each([
    ['granted in part', { status: 'limited' }, true, []],
    ['granted on asking', { afterAsking: 'granted' }, true, [PURPOSE, 'system asked']],
    ['refused by a tap outside the question', { answer: '' }, false, [PURPOSE]],
    ['blocked', { status: 'blocked' }, false, [SETTINGS]],
    ['blocked on asking', { afterAsking: 'blocked' }, false, [PURPOSE, 'system asked', SETTINGS]],
    ['missing', { status: 'unavailable' }, false, []],
  ])('%s', async (_, situation, isAllowed, log) => {
    Object.assign(phone, { status: 'denied', answer: '继续' }, situation)
    expect(await PermissionService.ensureCameraPermission()).toBe(isAllowed)
    expect(phone.log).toEqual(log)
  })

  test('a silent look asks nobody', async () => {
    for (const status of ['denied', 'blocked']) {
      Object.assign(phone, { status })
      expect(await PermissionService.ensureCameraPermission(true)).toBe(false)
    }
    expect(phone.log).toEqual([])
  })
})

test('an action runs only for those who may do it, and never when it names no right', async () => {
  const onAllowed = vi.fn()
  const checkPermission = (key: Permission) => key === 'sales.void'
  const attempt = (keys: PermissionEntry) => guardAction({ ...keys, checkPermission, onAllowed })
  expect(await attempt({ permission: 'sales.void' })).toBe(true)
  expect(onAllowed).toHaveBeenCalledOnce()
  expect(await attempt({})).toBe(false)
  expect(await attempt({ permission: 'sales.view' })).toBe(false)
  expect(await attempt({ anyPermissions: ['sales.void'] })).toBe(false)
  expect(onAllowed).toHaveBeenCalledOnce()
  expect(phone.log).toEqual(['无权限操作', '无权限操作', '无权限操作'])
})

test('a menu shows what the user may open', () => {
  const entries: (PermissionEntry & { readonly name: string })[] = [
    { name: 'open to all' },
    { name: 'one of two', anyPermissions: ['sales.create', 'sales.view'] },
    { name: 'foreign', permission: 'customer.view' },
    { name: 'for nobody', anyPermissions: [] },
  ]
  const shown = filterByPermission(entries, (key) => key === 'sales.view')
  expect(shown.map(({ name }) => name)).toEqual(['open to all', 'one of two'])
})
