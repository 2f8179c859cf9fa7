/*
 * Checks that a spoken line reaches the cart of its own scene, and that a grown list hears of it
 * once more.
 */
import { expect, it, vi } from 'vitest'
import { openTestScreen } from '../../../platform/testScreen'
import { showSpokenLine } from './spokenLine'
import { useVoiceCartScrollIntent } from './useVoiceCartScrollIntent'

it('a spoken line is shown by its own cart, and again when the list has grown', async () => {
  const shown: string[] = []
  let length = 1
  const screen = openTestScreen(() =>
    useVoiceCartScrollIntent('sales', ({ itemId }) => shown.push(itemId), length),
  )
  showSpokenLine('purchase', 'a')
  showSpokenLine('sales', 'b')
  await vi.waitFor(() => expect(shown).toEqual(['b']))
  // The length is still 1, so this redraw must add nothing to what was shown.
  screen.redraw()
  length = 2
  screen.redraw()
  await vi.waitFor(() => expect(shown).toEqual(['b', 'b']))
})
