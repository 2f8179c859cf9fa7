/** Writes a document once, and tells its form how it went. */

import { normalizeError } from '../../database/normalizeError'
import { createLogger } from '../../log/logger'
import type { SubmitResult } from './documentForm'
import type { SubmitGuard } from './submitGuard'

export type SubmitOutcome<Data> =
  /** Another submission is running, or has succeeded and holds the screen. */
  | { readonly status: 'busy' }
  /** The stage ended without writing anything. */
  | { readonly status: 'aborted' }
  | Committed<Data>

export interface Committed<Data> {
  readonly status: 'committed'
  readonly data: Data
}

/** What a stage writes with, once. */
export interface SubmitStage<Data> {
  readonly commit: (task: () => Promise<Data>) => Promise<Committed<Data>>
}

export interface SubmittedForm {
  readonly beginSubmit: () => void
  readonly finishSubmit: (result: SubmitResult) => void
}

const log = createLogger('useDocumentSubmit')

export function createDocumentSubmit(
  { beginSubmit, finishSubmit }: SubmittedForm,
  guard: SubmitGuard,
  holdOnSuccess: boolean,
) {
  const write = async <Data>(task: () => Promise<Data>): Promise<Committed<Data>> => {
    beginSubmit()
    try {
      const data = await task()
      finishSubmit({ ok: true, data })
      return { status: 'committed', data }
    } catch (thrown) {
      finishSubmit({ ok: false, error: normalizeError(thrown) })
      throw thrown
    }
  }

  return {
    release: guard.release,

    async run<Data>(task: () => Promise<Data>): Promise<SubmitOutcome<Data>> {
      const result = await guard.runExclusiveResult(() => write(task), {
        keepLockedOnSuccess: holdOnSuccess,
      })
      return result.status === 'busy' ? result : result.value
    },

    /** For questions to the user before the write: they belong to the submission and are asked once. */
    async runStage<Data>(
      stage: (handle: SubmitStage<Data>) => Promise<unknown>,
    ): Promise<SubmitOutcome<Data>> {
      const result = await guard.runExclusiveResult(() => playStage(stage, guard, write), {
        keepLockedOnSuccess: true,
      })
      if (result.status === 'busy') return result
      if (!result.value || !holdOnSuccess) guard.release()
      return result.value ?? { status: 'aborted' }
    },
  }
}

async function playStage<Data>(
  stage: (handle: SubmitStage<Data>) => Promise<unknown>,
  guard: SubmitGuard,
  write: (task: () => Promise<Data>) => Promise<Committed<Data>>,
): Promise<Committed<Data> | undefined> {
  let hasEnded = false
  let writing: Promise<Committed<Data>> | undefined
  const commit = (task: () => Promise<Data>) => {
    if (hasEnded || !guard.isLocked()) {
      return refuse('document submit stage commit 在 stage 结束后不可调用')
    }
    if (writing) return refuse('document submit stage commit 只能调用一次')
    writing = write(task)
    // Its failure is told below, also when the stage doesn't wait for it.
    writing.catch(() => undefined)
    return writing
  }
  const failure = await stage({ commit }).then(
    () => undefined,
    (error: unknown) => ({ error }),
  )
  hasEnded = true
  const committed = await writing
  if (!failure) return committed
  if (!committed) throw failure.error
  const { message: error } = normalizeError(failure.error)
  log.warn('stage task threw after commit; keeping committed result', { error })
  return committed
}

function refuse(message: string): Promise<never> {
  return Promise.reject(new Error(message))
}
