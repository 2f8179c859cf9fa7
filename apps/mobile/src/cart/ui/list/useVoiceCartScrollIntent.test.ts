import { expect, it, vi } from 'vitest'
import { openTestScreen } from '../../../platform/testScreen'
import { useVoiceCartScrollIntent, useVoiceOrderContextStore } from './useVoiceCartScrollIntent'

it('a spoken line is shown by its own cart, and again when the list has grown', async () => {
  const shown: string[] = []
  let length = 1
  const screen = openTestScreen(() =>
    useVoiceCartScrollIntent('sales', ({ itemId = '' }) => shown.push(itemId), length),
  )
  const wish = (kind: string, itemId: string) =>
    useVoiceOrderContextStore.setState({ voiceCartScrollIntent: { kind, itemId } })
  wish('purchase', 'a')
  wish('sales', 'b')
  await vi.waitFor(() => expect(shown).toEqual(['b']))
  screen.redraw()
  length = 2
  screen.redraw()
  await vi.waitFor(() => expect(shown).toEqual(['b', 'b']))
})
