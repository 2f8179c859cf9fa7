import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { alerts, showAlert } from './alert'

type Dialog = { press(button: string): void; close(): void }

/** Stands for Android, whose dialog closes the one before and reports that as a dismissal. */
const phone = vi.hoisted(() => ({ dialogs: [] as Dialog[], comeBack: () => {} }))

vi.mock('react-native', () => ({
  Platform: { OS: 'android' },
  AppState: {
    addEventListener: (_: 'change', listener: (state: string) => void) => {
      phone.comeBack = () => listener('active')
    },
  },
  Alert: {
    alert: (
      _title: string,
      _message: string,
      buttons: readonly { text: string; onPress(): void }[],
      { onDismiss }: { onDismiss(): void },
    ) => {
      const press = (text: string) => buttons.find((button) => button.text === text)?.onPress()
      phone.dialogs.push({ press, close: onDismiss })
      phone.dialogs.at(-2)?.close()
    },
  },
}))

beforeEach(() => {
  phone.dialogs.length = 0
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const read = () => vi.advanceTimersByTime(600)

test('an alert that the phone lost comes again on return and is answered there', async () => {
  const answer = showAlert({
    title: '删除？',
    buttons: [{ text: '取消', style: 'cancel' }, { text: '删除' }],
  })
  phone.comeBack()
  expect(phone.dialogs).toHaveLength(2)
  read()
  phone.dialogs[1]?.press('删除')
  expect((await answer)?.text).toBe('删除')

  phone.comeBack()
  expect(phone.dialogs).toHaveLength(2)
})

test('a second alert waits until the first has its answer', async () => {
  const first = showAlert({ title: '一' })
  const second = showAlert({ title: '二' })
  expect(phone.dialogs).toHaveLength(1)
  phone.dialogs[0]?.close()
  expect(await first).toBeNull()
  expect(phone.dialogs).toHaveLength(2)
  read()
  phone.dialogs[1]?.press('知道了')
  expect((await second)?.text).toBe('知道了')
})

test('a second tap that hits an alert as it appears answers nothing', async () => {
  const answer = showAlert({ title: '放弃改动？', buttons: [{ text: '放弃' }] })
  phone.dialogs[0]?.press('放弃')
  expect(phone.dialogs).toHaveLength(2)
  read()
  phone.dialogs[1]?.press('放弃')
  expect((await answer)?.text).toBe('放弃')
})

test('a choice of more than three is not left to the phone, which would drop some of them', async () => {
  const buttons = ['微信', '现金', '支付宝', '其他'].map((text) => ({ text }))
  const answer = showAlert({ title: '付款方式', buttons })
  expect(phone.dialogs).toHaveLength(0)
  expect(alerts.getOpen()?.buttons).toEqual(buttons)
  alerts.getOpen()?.dismiss()
  expect(await answer).toBeNull()
})
