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
