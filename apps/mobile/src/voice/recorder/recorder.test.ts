import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { SpeechEvents } from '../../platform/speech'
import { VoiceRecorder } from './recorder'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openRecorder() {
  const takes: (SpeechEvents & { finish: () => void; drop: () => void })[] = []
  const recorder = new VoiceRecorder((events) => {
    const take = { ...events, finish: vi.fn(), drop: vi.fn() }
    takes.push(take)
    return take
  })
  return { recorder, takes }
}

it('gives what was said once the button is let go', async () => {
  const { recorder, takes } = openRecorder()
  recorder.start()
  const heard = recorder.stop()
  expect(takes[0]?.finish).toHaveBeenCalled()
  takes[0]?.onEnd('二十件')
  expect(await heard).toEqual({ kind: 'text', text: '二十件' })
  expect(await recorder.stop()).toBeUndefined()
})

it('ends after a minute and keeps the text until somebody lets go', async () => {
  const { recorder, takes } = openRecorder()
  recorder.start()
  vi.advanceTimersByTime(60_000)
  expect(takes[0]?.finish).toHaveBeenCalledTimes(1)
  takes[0]?.onEnd('两件')
  expect(await recorder.stop()).toEqual({ kind: 'text', text: '两件' })
})

it('gives no half sentence after a failure, and nothing at all once it is dropped', async () => {
  const { recorder, takes } = openRecorder()
  recorder.start()
  takes[0]?.onFailure('network')
  expect(await recorder.stop()).toEqual({ kind: 'failed', reason: 'network' })

  recorder.start()
  const heard = recorder.stop()
  recorder.drop()
  takes[1]?.onEnd('客户王五')
  expect(await heard).toBeUndefined()
  expect(takes[1]?.drop).toHaveBeenCalled()
})
