/*
 * Checks that `useReactiveQuery` gives its initial value without a query, starts reading once an
 * input brings one, and then follows new rows.
 */
import type { Database } from '@nozbe/watermelondb'
import { it } from 'vitest'
import { recordsOf } from '../database/models'
import { openTestDatabase, storeRows } from '../database/testDatabase'
import { openTestScreen } from '../platform/testScreen'
import { useReactiveQuery } from './useReactiveQuery'

it('follows what the rows of a query come to', async () => {
  const database = await openTestDatabase()
  // Left undefined at first, so the hook has no query to run.
  let asked: Database | undefined
  const screen = openTestScreen(() =>
    useReactiveQuery(
      () => asked && recordsOf(asked, 'partner_wallet_flows').query(),
      (flows) => flows.reduce((sum, { amount }) => sum + amount, 0),
      0,
      [asked],
    ),
  )
  await screen.until((balance) => balance === 0)
  await storeRows(database, { partner_wallet_flows: [{ amount: 5 }] })
  // Both the query and the inputs depend on this variable; the redraw makes the hook see the
  // change.
  asked = database
  screen.redraw()
  await screen.until((balance) => balance === 5)
  // The sum is taken over all rows again: 5 - 2 = 3.
  await storeRows(database, { partner_wallet_flows: [{ amount: -2 }] })
  await screen.until((balance) => balance === 3)
})
