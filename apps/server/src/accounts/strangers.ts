import type { Database } from '../database/database'
import { createTurns } from '../database/sharedConnection'

/** With more of them the lines begin anew, or they would fill the memory. */
const MOST_NETWORKS = 10_000

/**
 * The database for those who aren't signed in, by their network. However many of them ask, a shop's devices wait for
 * one question at most, and whoever signs in for one of each network.
 */
export function accessForStrangers(database: Database): (network: string) => Database {
  const takeTurn = createTurns()
  const lines = new Map<string, ReturnType<typeof createTurns>>()
  return (network) => {
    if (lines.size >= MOST_NETWORKS) lines.clear()
    const standInLine = lines.get(network) ?? createTurns()
    lines.set(network, standInLine)
    return {
      ...database,
      query: (...question) => standInLine(() => takeTurn(() => database.query(...question))),
    }
  }
}
