/**
 * Whoever signs in waits for a secret to be hashed. Next comes who has tried the least of late: those who guess, from
 * however many networks, keep only each other waiting.
 */

import { Refusal } from './refusal'

/** Hashing runs on the four threads that also compress answers: it may take half of them. */
const AT_ONCE = 2
/** Ten seconds of hashing. A longer queue helps nobody but those who guess. */
const MOST = 80

interface Visitor {
  readonly tries: number
  readonly answer: (isLetIn: boolean) => void
}

const waiting: Visitor[] = []
let inside = 0

/** Does the work, unless too many are waiting who have tried less. */
export async function hashInTurn<Result>(
  tries: number,
  work: () => Promise<Result>,
): Promise<Result | Refusal> {
  const isLetIn = await new Promise<boolean>((answer) => {
    waiting.push({ tries, answer })
    waiting.sort((a, b) => a.tries - b.tries)
    if (waiting.length > MOST) waiting.pop()?.answer(false)
    letNextIn()
  })
  if (!isLetIn) {
    return new Refusal(503, 'SERVICE_UNAVAILABLE', { message: '登录人数较多，请稍后重试' })
  }
  try {
    return await work()
  } finally {
    inside -= 1
    letNextIn()
  }
}

function letNextIn(): void {
  const next = inside < AT_ONCE ? waiting.shift() : undefined
  if (!next) return
  inside += 1
  next.answer(true)
}
