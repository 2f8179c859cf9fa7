/**
 * Whoever signs in waits for their password to be hashed. A long queue helps nobody but those who guess. Its people come
 * one after the other, so that those of another queue don't wait for all of them.
 */

import { Refusal } from './refusal'

/** Ten seconds of hashing. */
const MOST = 40
/** One address must not keep everybody else out. */
const MOST_FROM_ADDRESS = 10

export interface DoorQueue {
  join<Result>(address: string, work: () => Promise<Result>): Promise<Result | Refusal>
}

export function createDoorQueue(): DoorQueue {
  const waiting: string[] = []
  let last: Promise<unknown> = Promise.resolve()
  return {
    join: async (address, work) => {
      const own = waiting.filter((other) => other === address).length
      if (waiting.length >= MOST || own >= MOST_FROM_ADDRESS) return tooMany()
      waiting.push(address)
      try {
        const turn = last.then(work)
        last = turn.catch(() => {})
        return await turn
      } finally {
        waiting.splice(waiting.indexOf(address), 1)
      }
    },
  }
}

function tooMany(): Refusal {
  return new Refusal(503, 'SERVICE_UNAVAILABLE', { message: '登录人数较多，请稍后重试' })
}
