/*
 * Takes the app from launch to an open database and reports each stage as a state the screen can
 * render. The state starts as opening, may pass through maintenance when the bootstrap announces
 * it, and ends as ready or failed. A failed state carries its own ways out: retry and reset both
 * run the same opening again, reset after deleting the file.
 */
import type { Database } from '@nozbe/watermelondb'
import { useCallback, useEffect, useRef, useState } from 'react'
import { keyValue } from '../platform/keyValue'
import { deleteSqlite, openSqlite } from '../platform/sqlite/openSqlite'
import { type BootstrapOptions, bootstrapDatabase, unsafeResetDatabaseFile } from './bootstrap'
import { DatabaseBootstrapError } from './bootstrapError'
import { setDatabaseInstance } from './instance'
import { describeOpenFailure, type OpenFailure } from './openFailure'

export type DatabaseStart =
  | { readonly kind: 'opening' | 'maintenance' }
  | { readonly kind: 'ready'; readonly database: Database }
  | {
      readonly kind: 'failed'
      readonly failure: OpenFailure
      readonly retry: () => void
      /** Deletes everything on this device, unsent sales included: ask the user first. */
      readonly reset: () => void
    }

export type DatabaseStartOptions = Pick<BootstrapOptions, 'registerServices' | 'log'>

/** Opens the database once, and again only when the user asks for it after a failure. */
export function useDatabaseStart({ registerServices, log }: DatabaseStartOptions): DatabaseStart {
  const [start, setStart] = useState<DatabaseStart>({ kind: 'opening' })
  // A ref outlives renders without causing one. If registerServices or log changes identity, begin
  // is rebuilt and the effect runs again, and this flag keeps the database from being opened a
  // second time.
  const isBegun = useRef(false)

  const begin = useCallback(
    async (prepareFile?: () => Promise<void>) => {
      setStart({ kind: 'opening' })
      try {
        // Inside the try, so a reset that cannot delete the file ends in the failed state too, and
        // the user can try again.
        await prepareFile?.()
        const onMaintenanceStart = () => setStart({ kind: 'maintenance' })
        const options = { openSqlite, keyValue, registerServices, log, onMaintenanceStart }
        const { database } = await bootstrapDatabase(options)
        // Set before the ready state, so that whatever renders on ready already finds the shared
        // instance.
        setDatabaseInstance(database)
        setStart({ kind: 'ready', database })
      } catch (error) {
        log.error('Database start failed', error)
        setStart({
          kind: 'failed',
          failure: describeOpenFailure(causeOf(error)),
          retry: () => begin(),
          reset: () => begin(() => unsafeResetDatabaseFile(deleteSqlite)),
        })
      }
    },
    [registerServices, log],
  )

  useEffect(() => {
    if (isBegun.current) return
    isBegun.current = true
    void begin()
  }, [begin])

  return start
}

/**
 * The bootstrap wraps errors in its own class; the failure is described from the error underneath.
 * The log still gets the wrapped one.
 */
function causeOf(error: unknown): unknown {
  return error instanceof DatabaseBootstrapError ? error.cause : error
}
