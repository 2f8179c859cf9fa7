/*
 * Tests the exit policy against a small imitation of the navigation, which records in `done` the
 * exits that went through.
 */
import { expect, it, vi } from 'vitest'
import { openTestScreen } from '../../platform/testScreen'
import { useExitPolicy } from './useExitPolicy'

type Navigation = Parameters<typeof useExitPolicy>[0]
type Policy = Parameters<typeof useExitPolicy>[1]

const BACK = { type: 'GO_BACK' }

async function openScreen(policy: Policy, canGoBack = true) {
  const done: unknown[] = []
  let listener: Parameters<Navigation['addListener']>[1] | undefined
  // Plays the navigator: the listener hears of the removal first, and the exit counts only if it
  // wasn't prevented. Going back, dispatching and navigating all come through here, so an exit
  // that is continued meets the listener a second time.
  const leave = (what: unknown) => {
    const event = { data: { action: BACK }, preventDefault: vi.fn() }
    listener?.(event)
    if (event.preventDefault.mock.calls.length === 0) done.push(what)
  }
  const navigation: Navigation = {
    canGoBack: () => canGoBack,
    goBack: () => leave('back'),
    dispatch: leave,
    navigate: leave,
    addListener: (_, listen) => {
      listener = listen
      return () => undefined
    },
  }
  const screen = openTestScreen(() => useExitPolicy(navigation, policy))
  const isWatched = () => listener !== undefined
  return { done, leave, isWatched, ...(await screen.until(() => true)) }
}

it('goes back, or to the screen that opened it when there is nothing to go back to', async () => {
  const stacked = await openScreen({ fallbackRoute: 'ReceiptCreate' })
  stacked.requestExit()
  const first = await openScreen({ fallbackRoute: 'ReceiptCreate' }, false)
  first.requestExit()
  expect([...stacked.done, ...first.done]).toEqual(['back', 'ReceiptCreate'])
})

it('holds the user back until the screen lets them go', async () => {
  const asked: (() => void)[] = []
  const screen = await openScreen({ onBeforeRemove: (continueExit) => asked.push(continueExit) })
  // The listener is added in an effect. Leaving before that would go through without a question.
  await vi.waitFor(() => expect(screen.isWatched()).toBe(true))
  screen.leave('gesture')
  expect(asked).toHaveLength(1)
  expect(screen.done).toEqual([])
  // Continuing dispatches the action that was held. The listener hears that removal as well, but
  // `isExiting` is set by then, so it lets it pass.
  asked[0]?.()
  expect(screen.done).toEqual([BACK])
})
