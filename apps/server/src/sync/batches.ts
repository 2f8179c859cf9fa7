/**
 * A tenant's pushes are stored one after another anyway. Those that wait do it here, where they hold no connection to
 * the database, and share a transaction once it is their turn: alone, each would wait for the disk.
 */
export interface Batches<Push, Answer> {
  add(tenantId: string, push: Push): Promise<Answer>
}

export interface BatchWork<Push, Answer> {
  /** How much room a push takes in a batch; one that needs more than there is goes alone. */
  readonly sizeOf: (push: Push) => number
  readonly room: number
  /** All of them or none: after a failure each is tried by itself. */
  readonly store: (tenantId: string, pushes: readonly Push[]) => Promise<readonly Answer[]>
}

interface Waiting<Push, Answer> {
  readonly push: Push
  readonly resolve: (answer: Answer) => void
  readonly reject: (error: unknown) => void
}

export function createBatches<Push, Answer>({
  sizeOf,
  room,
  store,
}: BatchWork<Push, Answer>): Batches<Push, Answer> {
  const queues = new Map<string, Waiting<Push, Answer>[]>()

  async function work(tenantId: string, queue: Waiting<Push, Answer>[]): Promise<void> {
    while (queue.length > 0) await storeBatch(tenantId, takeBatch(queue))
    queues.delete(tenantId)
  }

  function takeBatch(queue: Waiting<Push, Answer>[]): readonly Waiting<Push, Answer>[] {
    let size = 0
    const end = queue.findIndex(({ push }, place) => {
      size += sizeOf(push)
      return size > room && place > 0
    })
    return queue.splice(0, end < 0 ? queue.length : end)
  }

  async function storeBatch(
    tenantId: string,
    batch: readonly Waiting<Push, Answer>[],
  ): Promise<void> {
    try {
      const answers = await store(
        tenantId,
        batch.map(({ push }) => push),
      )
      for (const [place, answer] of answers.entries()) batch[place]?.resolve(answer)
    } catch (error) {
      if (batch.length === 1) batch[0]?.reject(error)
      else for (const one of batch) await storeBatch(tenantId, [one])
    }
  }

  return {
    add: (tenantId, push) =>
      new Promise((resolve, reject) => {
        const waiting = { push, resolve, reject }
        const queue = queues.get(tenantId)
        if (queue) {
          queue.push(waiting)
          return
        }
        const own = [waiting]
        queues.set(tenantId, own)
        void work(tenantId, own)
      }),
  }
}
