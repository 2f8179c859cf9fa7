/** While the user looks for a printer nothing else may connect to one. */

import { logPrinterConn } from './connectionLog'

let depth = 0
/** A connection that was being made before a session is a stranger after it. */
let generation = 0

/** The answer ends the session. */
export function beginPrinterPairingSession(): () => void {
  depth += 1
  generation += 1
  logPrinterConn('pairing.suppress.enter', { depth, generation })
  let isOpen = true
  return () => {
    if (!isOpen) return
    isOpen = false
    depth = Math.max(0, depth - 1)
    logPrinterConn('pairing.suppress.exit', { depth })
  }
}

export function isPairing(): boolean {
  return depth > 0
}

export function pairingGeneration(): number {
  return generation
}

export function forgetPairingSessions(): void {
  depth = 0
  generation += 1
}
