export type InTurn = <Result>(tenantId: string, work: () => Promise<Result>) => Promise<Result>

/**
 * A tenant's pushes are stored one after another anyway. Those that wait do it here, where they hold no connection to
 * the database: a few busy devices would take all of them from everybody else.
 */
export function createTurns(): InTurn {
  /** The last of each tenant that has begun or waits. */
  const last = new Map<string, Promise<unknown>>()
  return async (tenantId, work) => {
    const own = last.get(tenantId)?.then(work, work) ?? work()
    last.set(tenantId, own)
    try {
      return await own
    } finally {
      if (last.get(tenantId) === own) last.delete(tenantId)
    }
  }
}
