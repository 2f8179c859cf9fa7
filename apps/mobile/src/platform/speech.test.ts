/*
 * Runs whole takes of `findSpeechRecogniser` against a fake native module and checks that each
 * ends with exactly one event, an abort only after a timeout, and no listener left. The fake keeps
 * its listeners by name, so a case can play the phone's events itself. Time is faked, so the
 * ten-second limit passes at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { findSpeechRecogniser } from './speech'

type Listener = (event: object) => void

/**
 * Factories of `vi.mock` run before this module's own constants exist, so the fake has to be
 * hoisted with them.
 */
const phone = vi.hoisted(() => {
  const listeners = new Map<string, Listener>()
  return {
    listeners,
    addListener: (name: string, listener: Listener) => {
      listeners.set(name, listener)
      return { remove: () => listeners.delete(name) }
    },
    // Started without a network.
    isRecognitionAvailable: () => false,
    requestPermissionsAsync: async () => ({ granted: true }),
    start: vi.fn(),
    stop: vi.fn(),
    abort: vi.fn(),
  }
})
vi.mock('expo', () => ({ requireOptionalNativeModule: () => phone }))
vi.mock('react-native', () => ({ Platform: { OS: 'ios' } }))

const tell = (name: string, event: object = {}) => phone.listeners.get(name)?.(event)
const say = (transcript: string, isFinal: boolean) =>
  tell('result', { isFinal, results: [{ transcript }] })

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it.each([
  ['what was said', ['text', '26011黑色，两件'], () => tell('end')],
  [
    'silence',
    ['text', '26011黑色，两件'],
    () => [tell('error', { error: 'no-speech' }), tell('end')],
  ],
  [
    'a failure that is all an iPhone says',
    ['failure', 'network'],
    () => tell('error', { error: 'network' }),
  ],
  ['a recogniser that never answers', ['failure', 'no-answer'], () => {}],
])('hears %s', async (_, heard, answer) => {
  const events: string[][] = []
  const take = findSpeechRecogniser()?.({
    onEnd: (text) => events.push(['text', text]),
    onFailure: (reason) => events.push(['failure', reason]),
  })
  await vi.waitFor(() => expect(phone.start).toHaveBeenCalled())
  // As iPhones write what comes behind a pause, in which nothing was said.
  say('260', true)
  say('11黑色。', true)
  say('', true)
  // Not final, so it has to reach the text as the unfinished rest.
  say(' 两件', false)
  take?.finish()
  answer()
  // Well past the ten-second limit: where an answer came, a timer left running would add a second
  // event.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(events).toEqual([heard])
  expect(phone.abort.mock.calls).toHaveLength(heard[1] === 'no-answer' ? 1 : 0)
  expect([...phone.listeners]).toEqual([])
})
