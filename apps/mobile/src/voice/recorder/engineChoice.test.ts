/*
 * Checks which engine createEngineChoice hands out, and when one that failed is passed over. Fake
 * engines are plugged in as sources; choosing gives a wrapped engine, and calling its listen is
 * what records failures and starts the time limit. Fake timers also stand in for Date.now(), so
 * rests and limits pass without real waiting.
 */
import { CLOUD_ASR_ENGINE } from '@corvane/shared/recognition'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createEngineChoice } from './engineChoice'
import type { SpeechEngine } from './recorder'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const engineOf = (name: SpeechEngine['name'], failure?: string): SpeechEngine => ({
  name,
  // A given failure is reported inside listen itself, before the caller has its take in hand.
  // Without one the engine stays silent for good, and finish brings no answer either.
  listen: ({ onFailure }) => {
    if (failure) onFailure(failure)
    return { finish: () => {}, drop: () => {} }
  },
})
const typed = engineOf('typed')
const system = engineOf('system')
const relay = engineOf(CLOUD_ASR_ENGINE)

it.each([
  [{ system, relay }, false, 'system'],
  [{ system, relay }, true, CLOUD_ASR_ENGINE],
  [{ system }, true, 'system'],
  [{ relay }, false, CLOUD_ASR_ENGINE],
  [{}, true, 'typed'],
  [{ system, relay, isDeaf: true }, true, 'typed'],
])('of %j it takes, the cloud preferred: %s, %s', async (device, preferCloudAsr, name) => {
  const {
    isDeaf = false,
    ...engines
  }: { isDeaf?: boolean; system?: SpeechEngine; relay?: SpeechEngine } = device
  const choose = createEngineChoice({
    hasMicrophone: async () => !isDeaf,
    findSystem: () => engines.system,
    findRelay: () => engines.relay,
    typed,
  })
  expect((await choose(preferCloudAsr)).name).toBe(name)
})

it('leaves a recogniser alone for a while that has just failed, but not for a phone call', async () => {
  // 'aborted' counts as a microphone taken away, so the rest has length 0 and the next choice
  // finds the engine awake.
  let failure = 'aborted'
  const choose = createEngineChoice({
    hasMicrophone: async () => true,
    findSystem: () => engineOf('system', failure),
    findRelay: () => undefined,
    typed,
  })
  const speak = async () => {
    const engine = await choose()
    engine.listen({ onEnd: () => {}, onFailure: () => {} })
    return engine.name
  }
  expect(await speak()).toBe('system')
  failure = 'network'
  // The first call still gets 'system', as the failure is only noted once it listens; the second
  // finds it resting and, with no relay, falls back to typed.
  expect([await speak(), await speak()]).toEqual(['system', 'typed'])
  // The rest ends at exactly 60,000 ms, since an engine rests only while the time is below the
  // noted end.
  vi.advanceTimersByTime(60_000)
  expect(await speak()).toBe('system')
})

it('waits for no recogniser that never answers', async () => {
  const choose = createEngineChoice({
    hasMicrophone: async () => true,
    findSystem: () => system,
    findRelay: () => undefined,
    typed,
  })
  const onFailure = vi.fn()
  const take = (await choose()).listen({ onEnd: () => {}, onFailure })
  // Half a minute of speaking costs nothing: the limit starts with finish. After it 14,000 ms pass
  // quietly, and the next 1,000 reach the 15,000.
  vi.advanceTimersByTime(30_000)
  take.finish()
  vi.advanceTimersByTime(14_000)
  expect(onFailure).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1_000)
  expect(onFailure).toHaveBeenCalledExactlyOnceWith('timeout')
  // A timeout counts as a failure like 'network', so the engine now rests.
  expect((await choose()).name).toBe('typed')
})
