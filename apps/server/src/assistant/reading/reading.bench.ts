/*
 * Times how long the assistant takes to read speech in a seeded shop that has been given ten
 * thousand more customers. Sentences and nonsense go through the screen planner, questions through
 * the model's answer over the books. Every text is run several times, one run after another, and
 * the text with the worst median stands for its group beside the limit wanted. All runs share one
 * temporary database, which is seeded before it is opened and closed before its place is removed.
 */
import type { Measurement } from '../../../../../tools/bench'
import type { Caller } from '../../accounts/caller'
import type { Database } from '../../database/database'
import { openDatabase } from '../../database/openDatabase'
import { makeTemporaryPlace } from '../../database/temporaryPlace'
import { seed } from '../../seeds/seed'
import { makeCaller } from '../../sync/testRows'
import { rulesModel } from '../models/rules'
import { openBooks } from '../openBooks'
import { planScreenAction } from '../screenAgent/planner'
import { SCREENS } from './sentences/testScreens'
import { findShopWords } from './words/words'

const SENTENCES = [
  '王霞要26011黑色S到L各一件，酒红M两件一百二，微信',
  '法式雪纺衬衫墨绿M一件，袋子要大的',
  '小雅服饰26106雾蓝M两件，还欠100',
]
/**
 * With i from 1 to 10,000, chr(20000 + i) gives every customer another first character, while the
 * rest of the name is the same for all.
 */
const CUSTOMERS = 10_000
/** Nobody speaks so, but everybody waits for whoever does. */
const NONSENSE = ['26011', 'S2M3L2', '裤子衬衫裙子外套'].map((text) =>
  text.repeat(100).slice(0, 500),
)
const QUESTIONS = [
  '今天卖了多少',
  '裤子昨天卖了几条',
  '本月畅销款',
  '圆领T恤还有几件',
  '哪些快没货了',
  '哪些货滞销',
  '谁还欠款',
]
const ATTEMPTS = 7

/** In the demo shop, with many more customers. A clerk has a customer before him. */
export async function measure(): Promise<readonly Measurement[]> {
  const place = await makeTemporaryPlace()
  await seed({ ...place, isAnew: false })
  const database = await openDatabase(place)
  const owner = await findOwner(database)
  // Most of them are shops, and called alike.
  await database.query(
    `insert into customers (id, tenant_id, name, pinyin, phone, tags, created_at, is_deleted, last_modified)
     select 'customer' || i, $1, chr(20000 + i) || '雅服饰', 'yayafushi' || i, '', '[]', 1, false, 1
     from generate_series(1, $2::int) i`,
    [owner.tenantId, CUSTOMERS],
  )
  const findWords = (text: string) => findShopWords(database, owner, text)
  const plan = (text: string) =>
    planScreenAction(rulesModel, SCREENS.listedSale, text, { findWords, showCard() {} })
  const slowestSentence = await findSlowest(SENTENCES, plan)
  // Only the time is kept: the details would be the 500 characters themselves.
  const { value: nonsense } = await findSlowest(NONSENSE, plan)
  const slowestAnswer = await findSlowest(QUESTIONS, async (text) => {
    // Opening and closing the books is timed with the answer, since both happen within the run.
    const { tools, close } = openBooks(database, owner, () => {})
    const { signal } = new AbortController()
    await rulesModel.answer({ turns: [{ role: 'user', text }], now: new Date(), signal }, tools)
    await close()
  })
  await database.close()
  await place.remove()
  return [
    { what: 'ms for a sentence at the counter', ...slowestSentence, wanted: 100 },
    { what: 'ms for 500 characters of nonsense', value: nonsense, wanted: 500 },
    { what: 'ms for an answer about the business', ...slowestAnswer, wanted: 100 },
  ]
}

async function findOwner(database: Database): Promise<Caller> {
  // Only the first headquarters is taken, and its tenant also gets the added customers.
  const [shop] = await database.query<Pick<Caller, 'shopId' | 'tenantId'>>(
    'select id as "shopId", tenant_id as "tenantId" from shops where is_headquarters',
  )
  if (!shop) throw new Error('The demo shop is missing')
  return makeCaller(shop)
}

/** The median of each, and then the worst of them. */
async function findSlowest(texts: readonly string[], run: (text: string) => Promise<unknown>) {
  let slowest = { value: 0, details: '' }
  for (const details of texts) {
    const attempts: number[] = []
    for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
      const start = performance.now()
      await run(details)
      attempts.push(performance.now() - start)
    }
    attempts.sort((a, b) => a - b)
    // Of seven sorted times this is index 3, with three on either side, so one slow first run does
    // not count.
    const value = attempts[Math.floor(ATTEMPTS / 2)] ?? 0
    if (value > slowest.value) slowest = { value, details }
  }
  return slowest
}
