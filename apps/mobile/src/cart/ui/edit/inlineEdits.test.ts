/*
 * Checks that typed text is committed once and before the action that reads it, and that a refused
 * text holds back a write. The edits are plain InlineEdit objects with a commit set by hand, so
 * nothing has to be drawn.
 */
import { expect, it, test, vi } from 'vitest'
import { resolveTypedPrice, resolveTypedQuantity } from './drafts'
import { createInlineEditController, InlineEdit } from './inlineEdits'

it('commits what was typed before an action reads it, and once', () => {
  const controller = createInlineEditController()
  const [price, quantity] = [new InlineEdit(), new InlineEdit()]
  const committed: string[] = []
  // push returns the new length, which is above 0, so this commit accepts whatever it gets.
  for (const edit of [price, quantity]) edit.commit = (text) => committed.push(text) > 0
  const leave = controller.register(quantity)
  controller.register(price)
  // Looked into but not typed: its draft ends without a commit, and '12' arrives alone.
  price.begin('80')
  quantity.begin('1')
  quantity.type('12')
  const submit = controller.runWithFinalizedEdits((order: string) => `${order}: ${committed}`)
  expect(submit('order')).toBe('order: 12')
  quantity.finalize()
  expect(committed).toEqual(['12'])

  quantity.type('13')
  // Once it is taken out, the controller no longer reaches this edit, and '13' stays uncommitted.
  leave()
  controller.finalizeAllEditors()
  expect(committed).toEqual(['12'])
})

it('writes no document with another figure than the clerk has just typed', () => {
  // The fake clock also drives Date.now, by which an edit tells how long ago it was refused.
  vi.useFakeTimers()
  const controller = createInlineEditController()
  const price = new InlineEdit()
  price.commit = (text) => resolveTypedPrice(text) !== undefined
  controller.register(price)
  const write = vi.fn()
  const submit = controller.runUnlessRefused(write)
  price.type('1a')
  // In a browser the press on the button leaves the field first.
  price.finalize()
  // The draft is already gone, so the recent refusal is all that stops the write. After 1000 ms it
  // no longer counts.
  submit()
  expect(write).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1000)
  submit()
  expect(write).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

it('starts from what stood there, and tells the field of every change', () => {
  const edit = new InlineEdit()
  const draw = vi.fn()
  const stop = edit.subscribe(draw)
  edit.begin('80')
  edit.type('')
  // begin leaves an open draft alone and tells nobody, so begin, type and finalize make three
  // draws.
  edit.begin('80')
  expect(edit.getDraft()).toEqual({ text: '', isTyped: true })
  edit.finalize()
  expect([edit.getDraft(), draw.mock.calls.length]).toEqual([undefined, 3])
  stop()
  edit.type('1')
  expect(draw).toHaveBeenCalledTimes(3)
})

// "0" is a price but falls below the least quantity of 1. An empty field gives null as a price and
// the passed 0 as a quantity, which the minimum doesn't touch.
test.each([
  ['', null, 0],
  ['12.', 12, undefined],
  ['1.1667', 1.1667, undefined],
  ['1,280', 1280, 1280],
  ['0', 0, undefined],
  ['x', undefined, undefined],
  ['69012345', undefined, undefined],
])('a field left with "%s" commits the price %s or the quantity %s', (text, price, quantity) => {
  expect(resolveTypedPrice(text)).toBe(price)
  expect(resolveTypedQuantity(text, 1, 0)).toBe(quantity)
})
