/** Who listens to the next sentence. */

import type { SpeechEvents, SpeechTake } from '../../platform/speech'
import { isTakenAway, type SpeechEngine } from './recorder'

export interface EngineSources {
  readonly hasMicrophone: () => Promise<boolean>
  /** The recogniser of the phone or browser. */
  readonly findSystem: () => SpeechEngine | undefined
  /** The one that the business pays for. */
  readonly findRelay: () => SpeechEngine | undefined
  /** Where nothing can listen. */
  readonly typed: SpeechEngine
}

/** Some browsers have a recogniser whose cloud nobody reaches: speaking into it again and again helps nobody. */
const REST_AFTER_FAILURE_MS = 60_000
/** From the end of the sentence: whoever waits longer would rather have written it. */
const ANSWER_LIMIT_MS = 15_000

export function createEngineChoice(sources: EngineSources) {
  const restingUntil = new Map<SpeechEngine['name'], number>()
  const findAwake = (find: () => SpeechEngine | undefined): SpeechEngine | undefined => {
    const engine = find()
    if (!engine || Date.now() < (restingUntil.get(engine.name) ?? 0)) return undefined
    const rest = (reason: string) => {
      const length = isTakenAway(reason) ? 0 : REST_AFTER_FAILURE_MS
      restingUntil.set(engine.name, Date.now() + length)
    }
    return { name: engine.name, listen: (events) => listenInTime(engine, events, rest) }
  }
  return async (preferCloudAsr = false): Promise<SpeechEngine> => {
    if (!(await sources.hasMicrophone())) return sources.typed
    const system = findAwake(sources.findSystem)
    const relay = findAwake(sources.findRelay)
    return (preferCloudAsr ? (relay ?? system) : (system ?? relay)) ?? sources.typed
  }
}

/** A recogniser that never answers would leave the user waiting, and every other field deaf. */
function listenInTime(
  engine: SpeechEngine,
  { onEnd, onFailure }: SpeechEvents,
  onAnyFailure: (reason: string) => void,
): SpeechTake {
  let isOver = false
  let limit: ReturnType<typeof setTimeout> | undefined
  const end = (tell: () => void) => {
    if (isOver) return
    isOver = true
    clearTimeout(limit)
    tell()
  }
  const fail = (reason: string) =>
    end(() => {
      onAnyFailure(reason)
      onFailure(reason)
    })
  const take = engine.listen({ onEnd: (text) => end(() => onEnd(text)), onFailure: fail })
  return {
    finish() {
      if (!isOver) {
        limit ??= setTimeout(() => {
          take.drop()
          fail('timeout')
        }, ANSWER_LIMIT_MS)
      }
      take.finish()
    },
    drop: () => end(() => take.drop()),
  }
}
