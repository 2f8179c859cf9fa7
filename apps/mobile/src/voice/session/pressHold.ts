/** The rules of a control that listens while it is held, for the whole life of that control. */

import { createLogger } from '../../log/logger'
import type { VoiceRecorder } from '../recorder/recorder'

export type StartDenial = 'disabled' | 'other-owner-recording' | 'already-recording'

export interface PressHoldOptions {
  /** Who speaks: the recorder keeps the takes of different controls apart. */
  readonly ownerId: string
  readonly disabled?: boolean | undefined
  readonly loggerName?: string | undefined
  readonly activationMode?: 'longPress' | 'pressIn' | undefined
  /** Shorter takes were meant as a tap. */
  readonly minimumRecordMsForTranscript?: number | undefined
  readonly targetLabel?: string | undefined
  /** For whole sentences, where the business pays for a better recogniser. */
  readonly preferCloudAsr?: boolean | undefined
  readonly onTranscript?: ((text: string) => void | Promise<void>) | undefined
  readonly onStartDenied?: ((reason: StartDenial) => void) | undefined
  readonly onStopped?: (() => void) | undefined
}

export interface PressHoldSurroundings {
  readonly recorder: Pick<VoiceRecorder, 'view' | 'startVoiceRecording' | 'stopVoiceRecording'>
  /** Whether the business has voice input switched on. */
  readonly isVoiceEnabled: () => boolean
  readonly hasMicrophonePermission: () => Promise<boolean>
  readonly ensureMicrophonePermission: () => Promise<boolean>
}

export class PressHoldVoiceSession {
  readonly #surroundings: PressHoldSurroundings
  /** As the control was drawn last. */
  readonly #options: () => PressHoldOptions
  #isActive = false
  #isStopPending = false
  #permission: Promise<boolean> | undefined
  #start: Promise<boolean> | undefined
  #stop: Promise<string> | undefined
  #recordingStartedAt: number | undefined

  constructor(surroundings: PressHoldSurroundings, options: () => PressHoldOptions) {
    this.#surroundings = surroundings
    this.#options = options
  }

  get isActive(): boolean {
    return this.#isActive
  }

  async handlePressIn(): Promise<void> {
    if (this.#options().activationMode === 'pressIn') await this.#begin()
  }

  async handleLongPress(): Promise<void> {
    if (this.#options().activationMode !== 'pressIn') await this.#begin()
  }

  /** The finger has gone. During the start the take ends as soon as it has begun. */
  handleStopRecording(): void {
    if (!this.#isActive && !this.#isRecording()) return
    if (this.#permission || this.#start) this.#isStopPending = true
    else void this.#end()
  }

  async #begin(): Promise<void> {
    const { disabled, onStartDenied } = this.#options()
    if (disabled || !this.#surroundings.isVoiceEnabled()) return onStartDenied?.('disabled')
    if (this.#isActive && !this.#hasLostItsTake()) return
    this.#isActive = true
    this.#isStopPending = false
    this.#log().info('Long press detected - starting voice')
    let hasStarted = false
    try {
      hasStarted = (await this.#isPermitted()) && !this.#isStopPending && (await this.#record())
    } catch (error) {
      this.#log().error('Failed to start recording', error)
    }
    this.#start = undefined
    if (!hasStarted) this.#reset()
    else if (this.#isStopPending && !this.#stop) void this.#end()
  }

  /** Who had to be asked for the microphone speaks with the next press: the finger has left the button. */
  async #isPermitted(): Promise<boolean> {
    const { hasMicrophonePermission, ensureMicrophonePermission } = this.#surroundings
    const ask = async () => {
      if (await hasMicrophonePermission()) return true
      await ensureMicrophonePermission()
      return false
    }
    this.#permission ??= ask()
    try {
      return await this.#permission
    } finally {
      this.#permission = undefined
    }
  }

  async #record(): Promise<boolean> {
    const { recorder } = this.#surroundings
    const { ownerId, targetLabel, preferCloudAsr, onStartDenied } = this.#options()
    const { isRecording, recordingOwnerId } = recorder.view.getState()
    if (isRecording) {
      onStartDenied?.(recordingOwnerId === ownerId ? 'already-recording' : 'other-owner-recording')
      return false
    }
    this.#start = recorder.startVoiceRecording(ownerId, targetLabel, preferCloudAsr)
    const hasStarted = await this.#start
    if (hasStarted) this.#recordingStartedAt = Date.now()
    return hasStarted
  }

  #end(): Promise<string> {
    if (this.#stop) return this.#stop
    if (!this.#isRecording()) {
      this.#reset()
      return Promise.resolve('')
    }
    this.#log().info('Stopping voice')
    this.#stop = this.#takeTranscript().finally(() => {
      this.#stop = undefined
      this.#reset()
      this.#options().onStopped?.()
    })
    return this.#stop
  }

  async #takeTranscript(): Promise<string> {
    const { ownerId, minimumRecordMsForTranscript = 0 } = this.#options()
    try {
      const transcript = await this.#surroundings.recorder.stopVoiceRecording(ownerId)
      const startedAt = this.#recordingStartedAt
      const isTap = startedAt !== undefined && Date.now() - startedAt < minimumRecordMsForTranscript
      if (transcript && !isTap) await this.#options().onTranscript?.(transcript)
      return transcript
    } catch (error) {
      this.#log().error('Failed to stop recording', error)
      return ''
    }
  }

  #isRecording(): boolean {
    return this.#surroundings.recorder.view.getState().recordingOwnerId === this.#options().ownerId
  }

  /** A phone call ended the take and swallowed the release. */
  #hasLostItsTake(): boolean {
    return !this.#permission && !this.#start && !this.#stop && !this.#isRecording()
  }

  #reset(): void {
    this.#isActive = false
    this.#isStopPending = false
    this.#recordingStartedAt = undefined
  }

  #log() {
    return createLogger(this.#options().loggerName ?? 'PressHoldVoiceSession')
  }
}
