import { expect, it } from 'vitest'
import { lineOf } from '../../../cart/testLines'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { openTestScreen } from '../../../platform/testScreen'
import { useDocumentKey } from './useDocumentKey'

it('a document with two lists is the same until both are empty', async () => {
  const { takeLines, clearScene } = useCartStore.getState()
  const out = 'salesExchangeOut'
  const back = 'salesExchangeReturn'
  takeLines(out, [lineOf({ scene: out })])
  takeLines(back, [lineOf({ scene: back })])
  const screen = openTestScreen(() => useDocumentKey([out, back]))
  const first = await screen.until(() => true)
  clearScene(back)
  await expect.poll(() => screen.drawn.length).toBe(2)
  expect(screen.drawn).toEqual([first, first])
  clearScene(out)
  await screen.until((key) => key !== first)
})

it('a parked sale that takes the place of another one at once is another document', async () => {
  const { takeLines, finishScenes } = useCartStore.getState()
  takeLines('sales', [lineOf({ scene: 'sales' })])
  const screen = openTestScreen(() => useDocumentKey(['sales']))
  const first = await screen.until(() => true)
  finishScenes('sales')
  takeLines('sales', [lineOf({ scene: 'sales' })])
  await screen.until((key) => key !== first)
})
