import { useEffect, useState } from 'react'
import { normalizeError } from '../database/normalizeError'
import { createLogger } from '../log/logger'
import { showAlert } from '../platform/alert'
import { createSerialRunner } from '../services/tasks/serialRunner'
import { useLatestRef } from '../services/tasks/useLatestRef'
import { showToast } from '../services/toastStore'
import { formatDocumentPrefillError } from './prefillError'
import {
  COPY_FAILED_AFTER_VOID_MESSAGE,
  forgetReopening,
  type Reopening,
  voidOriginal,
} from './reopenings'

export interface HandoffConsumer<Handoff> {
  readonly queueLength: number
  /** For the run log. */
  readonly target: string
  readonly consume: () => readonly (Handoff & Reopening)[]
  /** Asks about what stands there. False: it stays, and the handoff is dropped. */
  readonly mayApply?: ((handoff: Handoff) => boolean | Promise<boolean>) | undefined
  readonly apply: (handoff: Handoff) => unknown
  readonly getMeta?: ((handoff: Handoff) => Readonly<Record<string, unknown>>) | undefined
  readonly getErrorTitle?: ((handoff: Handoff) => string | undefined) | undefined
  readonly getErrorMessage?: ((error: unknown, handoff: Handoff) => string) | undefined
}

const log = createLogger('DocumentHandoffConsumer')

/** Takes the handoffs of an entry screen and applies them one after another. One that fails is told and dropped. */
export function useDocumentHandoffConsumer<Handoff>(consumer: HandoffConsumer<Handoff>): void {
  const latest = useLatestRef(consumer)
  const [runSerially] = useState(createSerialRunner)
  const { queueLength, target } = consumer
  // biome-ignore lint/correctness/useExhaustiveDependencies: a longer queue is what there is to react to
  useEffect(() => {
    if (queueLength === 0) return
    const handoffs = latest.current.consume()
    if (handoffs.length === 0) return
    runSerially(async () => {
      for (const handoff of handoffs) await applyReported(handoff, latest.current)
    })
  }, [queueLength, target])
}

async function applyReported<Handoff>(
  handoff: Handoff & Reopening,
  {
    target,
    mayApply = () => true,
    apply,
    getMeta,
    getErrorTitle,
    getErrorMessage,
  }: HandoffConsumer<Handoff>,
): Promise<void> {
  const context = { target, ...getMeta?.(handoff) }
  log.info('Applying document handoff', context)
  const { original } = handoff
  // Where the application ended in between, the user has been asked before.
  let isVoid = original !== undefined && !original.makeVoid
  try {
    const isAgreed = isVoid || (await mayApply(handoff))
    if (!isAgreed && original) showToast('原单没有作废')
    if (isAgreed && (await voidOriginal(handoff))) {
      isVoid = original !== undefined
      await apply(handoff)
    }
    log.info('Document handoff applied', context)
  } catch (error) {
    const errorMessage = normalizeError(error).message
    log.error('Document handoff failed', { ...context, error, errorMessage })
    const message = getErrorMessage?.(error, handoff) ?? formatDocumentPrefillError(error)
    const failure = { title: getErrorTitle?.(handoff) ?? '预填失败', message }
    void showAlert(isVoid ? { title: '提示', message: COPY_FAILED_AFTER_VOID_MESSAGE } : failure)
  }
  await forgetReopening(handoff)
}
