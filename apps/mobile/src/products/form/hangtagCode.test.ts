import { beforeEach, expect, it, vi } from 'vitest'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import type { AlertRequest } from '../../platform/alertQueue'
import { captureHangtagCode, provideHangtagReader } from './hangtagCode'

const told = vi.hoisted(() => [] as AlertRequest[])
vi.mock('../../platform/alert', () => ({
  async showAlert(alert: AlertRequest) {
    told.push(alert)
    return alert.buttons?.at(-2) ?? null
  },
}))

beforeEach(() => {
  told.length = 0
  useAttributeStore.setState({ globalColors: [{ id: '1', name: '红' }], globalSizes: [] })
})

it.each([
  ['one code', ['K1'], 'K1', undefined],
  ['two codes', ['K1', 'K2'], 'K2', '选择款号'],
  ['nothing', [], undefined, '未识别到款号'],
  ['no photo', undefined, undefined, undefined],
])('a tag that shows %s', async (_case, codes, taken, title) => {
  const readCodes = vi.fn(async () => codes)
  provideHangtagReader({ isReady: () => true, readCodes })
  expect(await captureHangtagCode()).toBe(taken)
  expect(told[0]?.title).toBe(title)
  expect(readCodes).toHaveBeenCalledWith({ hint: '对准吊牌款号', knownNames: ['红'] })
})

it('says why no tag can be read', async () => {
  const readCodes = () => Promise.reject(new Error('no memory'))
  provideHangtagReader({ isReady: () => true, readCodes })
  expect(await captureHangtagCode()).toBeUndefined()
  provideHangtagReader({ isReady: () => false, readCodes })
  expect(await captureHangtagCode()).toBeUndefined()
  expect(told.map(({ message }) => message)).toEqual(['吊牌识别失败，请重试', 'OCR 引擎未就绪'])
})
