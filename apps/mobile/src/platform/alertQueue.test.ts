import { expect, test, vi } from 'vitest'
import { type AlertButton, createAlertQueue } from './alertQueue'

const cancel: AlertButton = { text: '取消', style: 'cancel' }
const remove: AlertButton = { text: '删除', style: 'destructive' }

test('alerts wait for each other and each gets its own answer', async () => {
  const queue = createAlertQueue()
  const first = queue.show({ title: '一', buttons: [remove, cancel] })
  const second = queue.show({ title: '二' })

  expect(queue.getOpen()).toMatchObject({ title: '一', buttons: [cancel, remove] })
  queue.getOpen()?.answer(remove)
  expect(queue.getOpen()?.title).toBe('二')
  queue.getOpen()?.dismiss()
  expect(queue.getOpen()).toBeNull()

  expect(await first).toBe(remove)
  expect(await second).toBeNull()
})

test('closing an alert without a choice presses its cancel button', async () => {
  const queue = createAlertQueue()
  const onPress = vi.fn()
  const answer = queue.show({ title: '删除？', buttons: [remove, { ...cancel, onPress }] })
  queue.getOpen()?.dismiss()
  expect((await answer)?.text).toBe('取消')
  expect(onPress).toHaveBeenCalledOnce()
})

test('a second tap on an answered alert does nothing, not even to the next alert', async () => {
  const queue = createAlertQueue()
  const onPress = vi.fn()
  const answer = queue.show({ title: '付款？', buttons: [{ text: '付款', onPress }] })
  queue.show({ title: '下一个' })

  const open = queue.getOpen()
  const [pay] = open?.buttons ?? []
  if (pay) open?.answer(pay)
  if (pay) open?.answer(pay)
  open?.dismiss()

  expect((await answer)?.text).toBe('付款')
  expect(onPress).toHaveBeenCalledOnce()
  expect(queue.getOpen()?.title).toBe('下一个')
})

test('a button whose action fails still answers and lets the next alert come', async () => {
  const queue = createAlertQueue()
  const failing = { text: '重试', onPress: () => expect.fail('no network') }
  const answer = queue.show({ title: '失败', buttons: [failing] })
  queue.show({ title: '下一个' })
  expect(() => queue.getOpen()?.answer(failing)).toThrow('no network')
  expect(await answer).toBe(failing)
  expect(queue.getOpen()?.title).toBe('下一个')
})

test('products are named as users know them', () => {
  const queue = createAlertQueue()
  queue.show({ title: '库存不足', message: 'A100__连衣裙 [红色 M]：缺 2 件' })
  expect(queue.getOpen()?.message).toBe('A100/连衣裙 [红色 M]：缺 2 件')
})
