/*
 * Times how long giving up all unsent sales takes for two amounts, the second twice the first, so
 * that work growing faster than the number of sales shows up. Each amount gets a fresh shop, and
 * selling is left out of the timing.
 */
import type { Measurement } from '../../../../../../../tools/bench'
import { openTestShop, sell } from '../../orders/testOrders'
import { purgeAllUnsyncedLocalChanges } from './purge'

/** What a clerk sells in some weeks without a network. */
const SALES = [1000, 2000]

export async function measure(): Promise<readonly Measurement[]> {
  const seconds: number[] = []
  for (const count of SALES) {
    const database = await openTestShop()
    for (let index = 0; index < count; index++) await sell(database, `SO-${index}`)
    const start = performance.now()
    await purgeAllUnsyncedLocalChanges(database, 'bench')
    seconds.push((performance.now() - start) / 1000)
  }
  const [forThousand = 0, forTwoThousand = 0] = seconds
  // Time that grows in step with the sales gives a ratio near 2, and time that grows with their
  // square one near 4; 2.5 leaves some room for noise.
  return [
    { what: 'seconds to give up 1,000 unsent sales', value: forThousand, wanted: 1 },
    { what: 'times as long for 2,000', value: forTwoThousand / forThousand, wanted: 2.5 },
  ]
}
