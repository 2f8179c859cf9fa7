/** How long the lists of a big shop take to appear: its documents by date, and who owes most. */

import { medianTime, openBigShop } from '../../database/bigShop/openBigShop'
import { TENANT_ID } from '../../database/bigShop/rowsSql'
import { createProjectionService } from '../../database/projections/engine/service'
import { fetchSqlRows, readRowString } from '../../database/projections/projectionRows'
import { resolvePartnerKeyword, searchPartnerPage } from '../../partners/lists/page'
import type { OpenSqlite } from '../../platform/sqlite/connection'
import { fetchDocumentTimelinePage } from './timelinePage'
import { buildDocumentTimelineQuery } from './timelineQuery'

export interface ListSpeed {
  readonly what: string
  /** In milliseconds, like the next. */
  readonly wanted: number
  readonly read: number
}

const ROUNDS = 9

/**
 * Everything that is not to be timed happens first: opening the shop, preparing the partner
 * accounts, finding a shop id and resolving the keyword. Then each list is timed by itself.
 */
export async function measureLists(
  openSqlite: OpenSqlite,
  name: string,
): Promise<readonly ListSpeed[]> {
  const { database, connection } = await openBigShop(openSqlite, name)
  const projection = createProjectionService(database, 'partnerAccount')
  // Awaited before the first round, so that building the projection does not count towards the
  // customers' time.
  await projection.ensureProjectionReadyForTenant(TENANT_ID)
  const [shop = {}] = await fetchSqlRows(database, 'select id from shops limit 1', [])
  const place = { tenantId: TENANT_ID, shopId: readRowString(shop, 'id') }
  // Builds the query anew in each round, so that work is part of the time. At offset 10,000 with a
  // limit of 50 the page statement lets each kind give up to 10,000 + 50 + 1 = 10,051 rows.
  const readTimeline = async (offset: number, searchQuery?: string) => {
    const owner = { ...place, userId: '', permissions: ['*'], hideVoided: true, searchQuery }
    const query = buildDocumentTimelineQuery(owner)
    return query && fetchDocumentTimelinePage(database, query, { offset, limit: 50 })
  }
  const customers = {
    ...place,
    entity: 'customers',
    keyword: '',
    tags: [],
    inputSource: 'keyboard',
    sortMode: 'debtDesc',
    offset: 0,
    limit: 50,
  } as const
  // Resolved once and used in all rounds: the figure for the customers covers the page search
  // alone.
  const everybody = await resolvePartnerKeyword(database, customers)
  // What is read, the milliseconds wanted, and a function that starts the reading. Nothing runs
  // until the loop below calls it.
  const lists = [
    ['the first documents of all kinds', 25, () => readTimeline(0)],
    ['documents a year back', 125, () => readTimeline(10_000)],
    // Looks at the goods on every line of every document.
    ['documents by a word', 300, () => readTimeline(0, '王')],
    ['the customers who owe most', 25, () => searchPartnerPage(database, customers, everybody)],
  ] as const
  const speeds: ListSpeed[] = []
  // One list after the other, because reading them together would make them wait for the same
  // connection and spoil the times.
  for (const [what, wanted, read] of lists) {
    speeds.push({ what, wanted, read: await medianTime(ROUNDS, read) })
  }
  await connection.close()
  return speeds
}
