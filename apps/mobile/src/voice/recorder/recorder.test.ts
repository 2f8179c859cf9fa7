/*
 * Runs a VoiceRecorder against fake engines whose takes the tests answer by hand. Each listen call
 * adds a take to an array, and a test plays the recogniser by calling onEnd or onFailure on it.
 * That makes the order of release, answer, failure and drop a matter of the test alone, which is
 * what the recorder's rules depend on.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { SpeechEvents } from '../../platform/speech'
import { type SpeechEngine, VoiceRecorder } from './recorder'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openRecorder() {
  const engineOf = (name: SpeechEngine['name']) => {
    const takes: (SpeechEvents & { finish: () => void; drop: () => void })[] = []
    const listen: SpeechEngine['listen'] = (events) => {
      // Carries the recorder's own callbacks next to spies for finish and drop, so one object
      // serves both to answer and to see what was asked of the engine.
      const take = { ...events, finish: vi.fn(), drop: vi.fn() }
      takes.push(take)
      return take
    }
    return { takes, engine: { name, listen } }
  }
  const system = engineOf('system')
  const typed = engineOf('typed')
  const recorder = new VoiceRecorder({ choose: async () => system.engine, typed: typed.engine })
  // The arrays are handed out while still empty and fill as the recorder listens; takes[1] is
  // therefore the second take of the system engine.
  return { recorder, takes: system.takes, written: typed.takes }
}

it('gives what was said once the button is let go, to nobody else, and one after the other', async () => {
  const { recorder, takes } = openRecorder()
  expect(await recorder.startVoiceRecording('price', '单价')).toBe(true)
  expect(recorder.view.getState()).toMatchObject({
    recordingOwnerId: 'price',
    bannerPhase: 'recording',
    bannerTargetLabel: '单价',
  })
  expect(await recorder.startVoiceRecording('quantity')).toBe(false)
  expect(await recorder.stopVoiceRecording('quantity')).toBe('')
  // Not awaited, because the answer comes only below. The call runs as far as finish before it
  // first waits, so the phase and the spy can be checked right away.
  const heard = recorder.stopVoiceRecording('price')
  expect(recorder.view.getState().bannerPhase).toBe('transcribing')
  expect(takes[0]?.finish).toHaveBeenCalled()
  takes[0]?.onEnd('二十件')
  expect(await heard).toBe('二十件')
  expect(recorder.getLastFinalAsrEventSnapshot()).toEqual({ text: '二十件', engine: 'system' })
  expect(recorder.view.getState().isRecording).toBe(false)
})

it('ends after a minute and keeps the text until somebody lets go', async () => {
  const { recorder, takes } = openRecorder()
  await recorder.startVoiceRecording('sale')
  // The recorder's own limit of 60,000 ms calls finish, with no release from the owner.
  vi.advanceTimersByTime(60_000)
  expect(takes[0]?.finish).toHaveBeenCalledTimes(1)
  takes[0]?.onEnd('两件')
  // An answer alone doesn't free the recorder: the take is held until its owner collects the text.
  expect(recorder.view.getState().isRecording).toBe(true)
  expect(await recorder.stopVoiceRecording('sale')).toBe('两件')
})

it('asks in writing for what it could not hear, and gives no half sentence', async () => {
  const { recorder, takes, written } = openRecorder()
  await recorder.startVoiceRecording('sale')
  takes[0]?.onFailure('network')
  const heard = recorder.stopVoiceRecording('sale')
  // The typed engine is asked only after the failure has passed through promises, so its take
  // doesn't exist yet when stopVoiceRecording returns.
  await vi.waitFor(() => expect(written[0]?.finish).toHaveBeenCalled())
  // Going into the background drops only takes that are listened to; this one is typed by now and
  // must survive.
  recorder.stopListening()
  written[0]?.onEnd('二十五件')
  expect(await heard).toBe('二十五件')

  await recorder.startVoiceRecording('sale')
  // An interruption is no reason to ask in writing, so the result is empty at once.
  takes[1]?.onFailure('aborted')
  expect(await recorder.stopVoiceRecording('sale')).toBe('')
})

it('says nothing once it is dropped, and is free for the next', async () => {
  const { recorder, takes } = openRecorder()
  await recorder.startVoiceRecording('sale')
  const heard = recorder.stopVoiceRecording('sale')
  recorder.stopListening()
  // Comes too late: the drop has already settled the race that the release was waiting for.
  takes[0]?.onEnd('客户王五')
  expect(await heard).toBe('')
  expect(takes[0]?.drop).toHaveBeenCalled()

  // Left pending on purpose, so that the drop falls between the claim on the recorder and the
  // engine's arrival. The start then sees the dropped take and doesn't listen.
  const started = recorder.startVoiceRecording('sale')
  recorder.dropTakeOf('sale')
  expect(await started).toBe(false)
  expect(await recorder.startVoiceRecording('price')).toBe(true)
})
