/** Lets several reads see one state of the database: no write comes between them. */

import type { Database } from '@nozbe/watermelondb'

/** One for each operation. Hand it on to whatever reads for you: a read of its own would wait for yours for ever. */
export class BusinessReadContext {
  readonly #database: Database
  /** What was started inside the running read, which ends only after all of it. */
  #started: Set<Promise<unknown>> | undefined

  constructor(database: Database) {
    this.#database = database
  }

  withConsistentRead<Result>(
    read: (context: BusinessReadContext) => Promise<Result>,
  ): Promise<Result> {
    if (this.#started) {
      const answer = read(this)
      this.#started.add(answer)
      return answer
    }
    return this.#database.read(async () => {
      const started = new Set<Promise<unknown>>()
      this.#started = started
      try {
        return await read(this)
      } finally {
        for (const nested of started) await nested.catch(() => undefined)
        this.#started = undefined
      }
    }, 'consistent read')
  }

  assertActive(database: Database): void {
    if (this.#started && this.#database === database) return
    throw new Error('The business read context is not reading this database')
  }
}
