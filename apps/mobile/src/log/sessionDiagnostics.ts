/** Entries on the steps that decide what a signed-in device holds, tied to one run of the application. */

import { createLogger } from './logger'

type Fields = Readonly<Record<string, unknown>>

const logger = createLogger('SessionDiagnostics')
const processId = `${Date.now().toString(36)}-${fiveRandomDigits()}`

let otaBundleId: string | undefined
let recordCount = 0
let operationCount = 0

/** The update client knows which bundle runs. */
export function setDiagnosticsBundleId(id: string): void {
  otaBundleId = id
}

export function recordSessionDiagnostic(name: string, fields: Fields = {}): void {
  recordCount += 1
  const diagnosticId = `${processId}:${recordCount}`
  logger.info(name, { diagnosticId, ...fields, processId, otaBundleId })
}

/** Records the start and the end of a step, and gives back what the step gives. */
export async function measureSessionDiagnostic<Result>(
  name: string,
  fields: Fields,
  step: () => Promise<Result>,
): Promise<Result> {
  operationCount += 1
  const operation = { ...fields, operationId: `${processId}:${operationCount}` }
  const start = performance.now()
  const durationMs = () => Math.round(performance.now() - start)
  recordSessionDiagnostic(`${name}.started`, operation)
  try {
    const result = await step()
    recordSessionDiagnostic(`${name}.finished`, { ...operation, durationMs: durationMs() })
    return result
  } catch (failure) {
    const error = failure instanceof Error ? failure.message : String(failure)
    recordSessionDiagnostic(`${name}.failed`, { ...operation, durationMs: durationMs(), error })
    throw failure
  }
}

function fiveRandomDigits(): string {
  return Math.floor(Math.random() * 36 ** 5)
    .toString(36)
    .padStart(5, '0')
}
