import type { Database } from '@nozbe/watermelondb'
import { type Observable, shareReplay, tap } from 'rxjs'

/**
 * Lets all who watch the same of a database share one stream. It tells newcomers its last value, ends with the
 * last of them, and is forgotten when it fails, so that the next one starts anew.
 */
export class SharedStreams<Value> {
  #streams = new WeakMap<Database, Map<string, Observable<Value>>>()

  share(
    database: Database,
    key: readonly string[],
    start: () => Observable<Value>,
  ): Observable<Value> {
    const streams = this.#streams.get(database) ?? new Map<string, Observable<Value>>()
    this.#streams.set(database, streams)
    const name = key.join('\0')
    const known = streams.get(name)
    if (known) return known
    const shared = start().pipe(
      tap({ error: () => streams.delete(name) }),
      shareReplay({ bufferSize: 1, refCount: true }),
    )
    streams.set(name, shared)
    return shared
  }

  forgetAll(): void {
    this.#streams = new WeakMap()
  }
}
