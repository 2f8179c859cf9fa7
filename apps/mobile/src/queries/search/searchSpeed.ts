/*
 * Times product searches through ProductSearchService and, beside each, one hand-written statement
 * on the products table. The examples are keywords typed or spoken, each with the condition that
 * the bare statement uses instead of the service's matching. All of them run one after another on
 * one opened database, for one of its shops, and the connection is closed after the last.
 */
import type { SearchInputSource } from '@corvane/shared/recognition'
import { medianTime, openBigShop } from '../../database/bigShop/openBigShop'
import { TENANT_ID } from '../../database/bigShop/rowsSql'
import type { OpenSqlite } from '../../platform/sqlite/connection'
import { ProductSearchService } from './ProductSearchService'

/** Milliseconds to the first results of a search, and to the same products in one bare statement. */
export interface SearchSpeed {
  readonly what: string
  readonly search: number
  readonly bareSql: number
}

interface Example {
  readonly what: string
  readonly keyword: string
  readonly inputSource: SearchInputSource
  /**
   * Put between parentheses in the statement, so that an "or" in it can't loosen the conditions on
   * tenant and version.
   */
  readonly bareCondition: string
}

const ROUNDS = 15

const EXAMPLES: readonly Example[] = [
  {
    what: 'a code',
    keyword: '21234',
    inputSource: 'keyboard',
    bareCondition: "code like '%21234%' or barcode like '%21234%'",
  },
  {
    what: 'a name',
    keyword: '连衣裙',
    inputSource: 'keyboard',
    bareCondition: "code like '%连衣裙%'",
  },
  {
    what: 'pinyin',
    keyword: 'lianyiqun',
    inputSource: 'keyboard',
    bareCondition: "code like '%lianyiqun%' or pinyin like '%lianyiqun%'",
  },
  {
    what: 'a spoken name',
    keyword: '连衣裙',
    inputSource: 'voice',
    bareCondition: "code like '%连衣裙%'",
  },
  {
    what: 'a spoken name in wrong characters',
    keyword: '连衣群',
    inputSource: 'voice',
    bareCondition: "code like '%连衣群%' or pinyin like '%lianyiqun%'",
  },
]

/** In the file of a big shop. */
export async function measureSearches(
  openSqlite: OpenSqlite,
  name: string,
): Promise<readonly SearchSpeed[]> {
  const { database, connection } = await openBigShop(openSqlite, name)
  const [shopId] = await database.get('shops').query().fetchIds()
  const service = new ProductSearchService(database, TENANT_ID)

  const speeds: SearchSpeed[] = []
  for (const { what, keyword, inputSource, bareCondition } of EXAMPLES) {
    // Prepared once for each example and outside the timing, so the rounds measure the running of
    // the statement and not its parsing.
    const statement = await connection.prepare(
      `select id, business_id, code from products
       where tenant_id = ? and is_latest = 1 and is_deleted = 0 and (${bareCondition})
       order by created_at desc limit 36`,
    )
    const search = () => service.search({ keyword, inputSource, shopId, searchScene: 'sales' })
    // A search that finds nothing would pass for a fast one. This call also comes before the
    // rounds, so the very first search for a keyword isn't among the timed ones.
    if ((await search()).items.length === 0) throw new Error(`No products found for ${keyword}`)
    // The two timings are awaited in turn, so neither slows the other.
    speeds.push({
      what,
      search: await medianTime(ROUNDS, search),
      bareSql: await medianTime(ROUNDS, () => statement.all([TENANT_ID])),
    })
  }
  await connection.close()
  return speeds
}
