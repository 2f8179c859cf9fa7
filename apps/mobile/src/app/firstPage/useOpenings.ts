import type { Database } from '@nozbe/watermelondb'
import { useEffect, useState } from 'react'
import { describeOpenFailure, type OpenFailure } from '../../database/openFailure'
import { openSqlite } from '../../platform/sqlite/openSqlite'
import { type Opening, observeOpenings, openOpenings, recordOpening } from './openings'

export type OpeningsState =
  | { readonly kind: 'opening' }
  | { readonly kind: 'failed'; readonly failure: OpenFailure }
  | { readonly kind: 'open'; readonly database: Database; readonly openings: readonly Opening[] }

/** Opens the database, adds this opening to it and follows its rows. */
export function useOpenings(): { readonly state: OpeningsState; readonly retry: () => void } {
  const [attempt, setAttempt] = useState(0)
  const [state, setState] = useState<OpeningsState>({ kind: 'opening' })

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt opens again
  useEffect(() => {
    let isGone = false
    let stopFollowing = () => {}
    const follow = async () => {
      const database = await openOpenings(openSqlite)
      await recordOpening(database, new Date())
      if (isGone) return
      const subscription = observeOpenings(database).subscribe((openings) =>
        setState({ kind: 'open', database, openings }),
      )
      stopFollowing = () => subscription.unsubscribe()
    }
    setState({ kind: 'opening' })
    follow().catch((error) => {
      console.warn('The database did not open', error)
      if (!isGone) setState({ kind: 'failed', failure: describeOpenFailure(error) })
    })
    return () => {
      isGone = true
      stopFollowing()
    }
  }, [attempt])

  return { state, retry: () => setAttempt((attempts) => attempts + 1) }
}
