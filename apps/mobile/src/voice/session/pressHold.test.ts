/*
 * Presses and releases a PressHoldVoiceSession that works on a real VoiceRecorder, with only the
 * engine and the permission questions faked. Since recorder and session each keep their own state,
 * the tests look at both: takes shows whether anything listened, isActive whether the control
 * believes it is held. The cases turn on when the release comes: before the permission, during the
 * start, after it, or not at all.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { SpeechEvents } from '../../platform/speech'
import { VoiceRecorder } from '../recorder/recorder'
import { type PressHoldOptions, PressHoldVoiceSession } from './pressHold'

let takes: SpeechEvents[]
let recorder: VoiceRecorder
// A new recorder for each test, since some end with a take still running, which would turn away
// the next start.
beforeEach(() => {
  takes = []
  const listen = (events: SpeechEvents) => {
    takes.push(events)
    // Answers as soon as it is asked to finish, so a release alone is enough to get a transcript.
    return { finish: () => events.onEnd('两件'), drop: () => {} }
  }
  const engine = { name: 'system', listen } as const
  recorder = new VoiceRecorder({ choose: async () => engine, typed: engine })
})

function openControl(options: Partial<PressHoldOptions> = {}) {
  const onTranscript = vi.fn()
  const onStartDenied = vi.fn()
  const onStopped = vi.fn()
  const surroundings = {
    recorder,
    isVoiceEnabled: vi.fn(() => true),
    hasMicrophonePermission: vi.fn(async () => true),
    ensureMicrophonePermission: vi.fn(async () => true),
  }
  // The session calls this function whenever it needs options, so it gets a fresh object each time
  // but the same spies.
  const session = new PressHoldVoiceSession(surroundings, () => ({
    ownerId: 'price',
    onTranscript,
    onStartDenied,
    onStopped,
    ...options,
  }))
  return { session, ...surroundings, onTranscript, onStartDenied, onStopped }
}

/**
 * A release returns nothing to wait for; onStopped is the last step of an ending, after the
 * transcript has been handed over.
 */
const settled = (control: ReturnType<typeof openControl>) =>
  vi.waitFor(() => expect(control.onStopped).toHaveBeenCalled())

it('hands over what was said while it was held, once', async () => {
  const control = openControl()
  // Without an activationMode the long press starts the take, so pressing in does nothing yet.
  await control.session.handlePressIn()
  expect(takes).toHaveLength(0)
  await control.session.handleLongPress()
  // Ignored, because the control is active and its take is still running.
  await control.session.handleLongPress()
  control.session.handleStopRecording()
  // Finds the first ending under way and joins it, so neither callback runs twice.
  control.session.handleStopRecording()
  await settled(control)
  expect(control.onTranscript.mock.calls).toEqual([['两件']])
  expect(control.onStopped).toHaveBeenCalledTimes(1)
  expect(control.session.isActive).toBe(false)
})

it('asks for the microphone with the first press and listens with the second', async () => {
  const control = openControl()
  // Only the first check says no. Even though the question that follows is answered with yes, that
  // press doesn't record, as the finger had to leave the button for it.
  control.hasMicrophonePermission.mockResolvedValueOnce(false)
  await control.session.handleLongPress()
  expect([takes.length, control.session.isActive]).toEqual([0, false])
  await control.session.handleLongPress()
  expect(takes).toHaveLength(1)
})

describe('let go', () => {
  it('before the microphone is there, it records nothing', async () => {
    const control = openControl()
    const pressed = control.session.handleLongPress()
    // The permission is still being checked, so the release is only noted; once the answer is
    // there, the session sees the note and never reaches the recorder.
    control.session.handleStopRecording()
    await pressed
    expect([takes.length, control.session.isActive]).toEqual([0, false])
  })

  it('while the recording starts, it still hands over what was heard', async () => {
    const control = openControl()
    // The spy still calls the real method and shows when the press has got past the permission.
    const start = vi.spyOn(recorder, 'startVoiceRecording')
    const pressed = control.session.handleLongPress()
    await vi.waitFor(() => expect(start).toHaveBeenCalled())
    control.session.handleStopRecording()
    await pressed
    await settled(control)
    expect(control.onTranscript).toHaveBeenCalledWith('两件')
  })

  it('at once, it was a tap', async () => {
    // The take lasts far less than 500 ms, so its text is thrown away, yet the recorder is stopped
    // and onStopped called as usual.
    const control = openControl({ minimumRecordMsForTranscript: 500 })
    await control.session.handleLongPress()
    control.session.handleStopRecording()
    await settled(control)
    expect(control.onTranscript).not.toHaveBeenCalled()
  })
})

it('leaves a recording of another control alone, and says why it does not listen', async () => {
  const control = openControl()
  // Claims the recorder directly, as another control would; the session finds the owner 'remark'
  // instead of its own 'price'.
  await recorder.startVoiceRecording('remark')
  await control.session.handleLongPress()
  expect(control.onStartDenied).toHaveBeenLastCalledWith('other-owner-recording')
  expect(recorder.view.getState().recordingOwnerId).toBe('remark')
  // This check comes before the look at the recorder, so the reason changes although 'remark' is
  // still recording.
  control.isVoiceEnabled.mockReturnValue(false)
  await control.session.handleLongPress()
  expect(control.onStartDenied).toHaveBeenLastCalledWith('disabled')
})

it('listens again after a phone call took the take and the release', async () => {
  const control = openControl()
  await control.session.handleLongPress()
  // Drops the take behind the session's back: it still believes it is active, but the recorder has
  // no owner any more. The next press notices this and starts afresh instead of being ignored.
  recorder.stopListening()
  await control.session.handleLongPress()
  control.session.handleStopRecording()
  await settled(control)
  // The dropped take was never collected, so the one transcript comes from the second press.
  expect(control.onTranscript).toHaveBeenCalledTimes(1)
})
