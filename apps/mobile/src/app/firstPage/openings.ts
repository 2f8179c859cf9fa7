import { appSchema, type Database, Model, Q, tableSchema } from '@nozbe/watermelondb'
import type { Observable } from 'rxjs'
import { openDatabase } from '../../database/openDatabase'
import type { OpenSqlite } from '../../platform/sqlite/connection'

/** One row for each time that the application was opened on this device. */
export class Opening extends Model {
  static override table = 'openings'

  get openedAt(): Date {
    return new Date(Number(this._getRaw('opened_at')))
  }
}

const schema = appSchema({
  version: 1,
  tables: [tableSchema({ name: 'openings', columns: [{ name: 'opened_at', type: 'number' }] })],
})

export function openOpenings(openSqlite: OpenSqlite): Promise<Database> {
  return openDatabase({ name: 'corvane-openings', schema, modelClasses: [Opening], openSqlite })
}

export async function recordOpening(database: Database, now: Date): Promise<void> {
  await database.write(async () => {
    await database.get<Opening>('openings').create((opening) => {
      opening._setRaw('opened_at', now.getTime())
    })
  })
}

export function observeOpenings(database: Database): Observable<Opening[]> {
  return database.get<Opening>('openings').query(Q.sortBy('opened_at', Q.desc)).observe()
}

export async function clearOpenings(database: Database): Promise<void> {
  await database.write(async () => {
    const openings = await database.get<Opening>('openings').query().fetch()
    await database.batch(openings.map((opening) => opening.prepareDestroyPermanently()))
  })
}
