/** Who listens to the next sentence. */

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

export function createEngineChoice(sources: EngineSources) {
  const restingUntil = new Map<SpeechEngine['name'], number>()
  const findAwake = (find: () => SpeechEngine | undefined): SpeechEngine | undefined => {
    const engine = find()
    if (!engine || Date.now() < (restingUntil.get(engine.name) ?? 0)) return undefined
    return {
      name: engine.name,
      listen: (events) =>
        engine.listen({
          ...events,
          onFailure: (reason) => {
            const rest = isTakenAway(reason) ? 0 : REST_AFTER_FAILURE_MS
            restingUntil.set(engine.name, Date.now() + rest)
            events.onFailure(reason)
          },
        }),
    }
  }
  return async (preferCloudAsr = false): Promise<SpeechEngine> => {
    if (!(await sources.hasMicrophone())) return sources.typed
    const system = findAwake(sources.findSystem)
    const relay = findAwake(sources.findRelay)
    return (preferCloudAsr ? (relay ?? system) : (system ?? relay)) ?? sources.typed
  }
}
