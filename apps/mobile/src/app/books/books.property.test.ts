/** Whatever a shop writes and voids, in any order and for any day: its lists, statements and reports agree to the cent. */

import type { PartnerStatementItem } from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import fc from 'fast-check'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { prepareOpeningBalance } from '../../bookkeeping/services/openingBalance'
import { CUSTOMER, OTHER_SHOP_ID, openTestShop, SHOP, SUPPLIER } from '../../bookkeeping/testShop'
import { readPartnerGoods } from '../../partners/data/goods'
import { readPartnerStatement } from '../../partners/data/statement'
import { queryPartnerAccountBalance } from '../../queries/partners/balances'
import { readFinanceOverview } from '../../queries/reports/finance'
import { readPurchaseReport } from '../../queries/reports/purchases'
import { readSalesOverview } from '../../queries/reports/salesOverview'
import { getProductSalesRanking } from '../../queries/reports/salesRanking'
import { fetchDocumentTimelinePage } from '../../screens/documentCentre/timelinePage'
import { buildDocumentTimelineQuery } from '../../screens/documentCentre/timelineQuery'
import { addDays, daysBetween } from '../../ui/calendar/datePresets'
import { type Choice, commit, DEEDS, type Entry, openServices } from './documentDeeds'

/**
 * Three days are enough for documents to fall before, on and after the day that is looked at.
 */
const DAYS_AGO = [2, 1, 0] as const

/**
 * Of eleven deeds three are 'void', so histories often take something back. isElsewhere holds for
 * one number of five. Prices and discounts are whole cents, which keeps the sums of the test
 * exact.
 */
const choices = fc.array(
  fc.record<Choice>({
    deed: fc.constantFrom('SO', 'EX', 'PO', 'PR', 'REC', 'PAY', 'YS', 'FY', 'void', 'void', 'void'),
    daysAgo: fc.constantFrom(...DAYS_AGO),
    isElsewhere: fc.integer({ min: 0, max: 4 }).map((number) => number === 4),
    pieces: fc.integer({ min: 1, max: 5 }),
    price: fc.integer({ min: 1, max: 99_999 }),
    paid: fc.constantFrom(0, 1, 2),
    discount: fc.constantFrom(0, 333),
  }),
  { minLength: 1, maxLength: 12 },
)
/**
 * In cents. Both partners start from this same figure, which may be below zero.
 */
const openingBalance = fc.integer({ min: -9999, max: 9999 })

// While the shop has midnight behind it, this machine may still be in the day before.
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 2, 5, 6) }))
afterAll(() => void vi.useRealTimers())

it('tells one story of every document, partner and day', async () => {
  await fc.assert(
    fc.asyncProperty(choices, openingBalance, async (chosen, opening) => {
      // Opened once for each run: the checks compare totals of the whole shop, which documents of
      // another run would spoil.
      const shop = openServices(await openTestShop())
      await enterOpeningBalances(shop.database, opening)
      let entries: readonly Entry[] = []
      for (const [index, choice] of chosen.entries()) {
        const { deed, daysAgo, price, isElsewhere } = choice
        if (deed === 'void') {
          // The price doubles as the pick: among three entries, 7 takes the one at index 1. With
          // no entries the remainder is NaN, nothing is found, and the step does nothing.
          const voided = entries[price % entries.length]
          await voided?.void()
          // What is voided leaves the list, so it can't be voided twice and must be gone from the
          // figures checked below.
          entries = entries.filter((entry) => entry !== voided)
          continue
        }
        // The index keeps the numbers apart when a deed comes up twice.
        const billNo = `${deed}-${index}`
        const place = isElsewhere ? { ...SHOP, shopId: OTHER_SHOP_ID } : SHOP
        const document = { ...place, billNo, billDate: dayOf(daysAgo) }
        const effect = await DEEDS[deed](shop, document, choice)
        // A document of the other shop is written but not remembered. Should it slip into a figure
        // of this shop, that figure no longer agrees with the entries. It is never picked for
        // voiding either.
        if (!isElsewhere) entries = [...entries, { ...effect, billNo, daysAgo }]
      }
      await expectAccounts(shop.database, entries, opening)
      for (const daysAgo of DAYS_AGO) await expectDay(shop.database, entries, daysAgo)
    }),
    { numRuns: 20 },
  )
}, 100_000)

/**
 * Counts back from the faked clock, so that writing and checking mean the same day however long
 * the test takes.
 */
const dayOf = (daysAgo: number) => addDays(new Date(), -daysAgo)
const { tenantId, shopId } = SHOP
const PARTNERS = [CUSTOMER, SUPPLIER]

/**
 * The balances are dated now, on the last of the three days, and yet expectAccounts wants the
 * statements of the earlier days to start from them.
 */
async function enterOpeningBalances(database: Database, opening: number): Promise<void> {
  const entry = { ...SHOP, occurredAt: new Date() }
  const ops = PARTNERS.flatMap((each) =>
    prepareOpeningBalance(database, entry, each, opening / 100),
  )
  await commit(database, SHOP.shopId, ops)
}

/** What is owed at the end of each day, as the list of partners has it in the end, and why. */
async function expectAccounts(
  database: Database,
  entries: readonly Entry[],
  opening: number,
): Promise<void> {
  for (const { type: partnerType, id: partnerId } of PARTNERS) {
    const account = { tenantId, shopId, partnerType, partnerId }
    const own = entries.filter(({ partner }) => partner === partnerType)
    // The opening balance and the debts of the chosen entries, in yuan. Take an opening of 500
    // cents, a sale two days ago billed at 3000 with 1500 paid, and a receipt of 1000 today:
    // yesterday opens and closes at 20, and today closes at 10.
    const owedAfter = (isOver: (entry: Entry) => boolean) =>
      yuan(opening, ...own.filter(isOver).map(debtOf))
    expect(await queryPartnerAccountBalance(database, account)).toBe(owedAfter(() => true))
    for (const today of DAYS_AGO) {
      const range = daysBetween(dayOf(today), dayOf(today))
      const { period, items } = await readPartnerStatement(database, { ...account, range })
      expect(period).toMatchObject({
        openingBalance: owedAfter(({ daysAgo }) => daysAgo > today),
        closingBalance: owedAfter(({ daysAgo }) => daysAgo >= today),
      })
      // Put into the same words as describeEvent uses, so that a mismatch can be read at once.
      // Both sides are sorted, since the order within a day isn't under test.
      const told = items.map(({ eventNo, accountImpact, moneyImpact }) => {
        return `${eventNo} owed ${signed(accountImpact)} money ${signed(moneyImpact)}`
      })
      const ofDay = own.filter(({ daysAgo }) => daysAgo === today)
      expect([...told].sort()).toEqual(ofDay.map(describeEvent).sort())
    }
  }
}

async function expectDay(
  database: Database,
  entries: readonly Entry[],
  today: number,
): Promise<void> {
  const day = dayOf(today)
  const range = daysBetween(day, day)
  const scope = { tenantId, shopId, ...range }
  const ofDay = entries.filter(({ daysAgo }) => daysAgo === today)
  const { totalIncome, totalExpense } = await readFinanceOverview(database, scope)
  // This is about the drawer alone: an expense counts though it has no partner, and a sale on
  // credit adds 0.
  expect(safeSubtract(totalIncome, totalExpense)).toBe(yuan(...ofDay.map(({ money = 0 }) => money)))
  // One total for each partner, in the order of PARTNERS, which the comparisons below rely on.
  // Exchanges count towards the customer's, and returns lower the supplier's.
  const traded = PARTNERS.map(({ type }) =>
    yuan(...ofDay.map(({ partner, billed = 0 }) => (partner === type ? billed : 0))),
  )
  const { salesAmount } = await readSalesOverview(database, scope)
  const { netAmount } = await readPurchaseReport(database, scope)
  expect([salesAmount, netAmount]).toEqual(traded)
  const ranking = await getProductSalesRanking(database, scope)
  // The ranking splits the same sales by product, so its parts must add up to the whole, discounts
  // and exchanges included.
  expect(safeAdd(...ranking.map((product) => product.salesAmount))).toBe(salesAmount)
  for (const [index, { type: partnerType, id: partnerId }] of PARTNERS.entries()) {
    const account = { tenantId, shopId, partnerType, partnerId, range }
    const { summary, products } = await readPartnerGoods(database, account)
    const amounts = [summary.netAmount, safeAdd(...products.map(({ amount }) => amount))]
    expect(amounts).toEqual([traded[index], traded[index]])
  }
  // Some documents are listed under another number, such as RCT-REC-3 for the receipt REC-3; the
  // rest fall back on their own.
  expect(await readTimeline(database, day)).toEqual(
    ofDay.map(({ billNo, listedAs = billNo }) => listedAs).sort(),
  )
}

/**
 * Throws when there is no query, so that a missing right can't pass for a day without documents.
 */
async function readTimeline(database: Database, day: Date): Promise<readonly string[]> {
  const user = { tenantId, shopId, userId: SHOP.operatedBy, permissions: ['*'] }
  const shown = { startDate: day, endDate: day, hideVoided: true }
  const query = buildDocumentTimelineQuery({ ...user, ...shown })
  if (!query) throw new Error('The owner sees no documents')
  // A run has at most 12 documents, so one page of 50 holds the whole day.
  const page = await fetchDocumentTimelinePage(database, query, { offset: 0, limit: 50 })
  return page.rows.map(({ billNo }) => billNo).sort()
}

/**
 * In cents. A customer billed 3000 who pays 1500 still owes 1500. Money to a supplier is below
 * zero because it leaves the drawer, so there it is added: 3000 and -1500 leave 1500 as well. A
 * deposit doesn't touch the debt.
 */
function debtOf({ partner, billed = 0, money = 0, isDeposit }: Entry): number {
  if (isDeposit) return 0
  return partner === 'customer' ? billed - money : billed + money
}

function describeEvent(entry: Entry): string {
  const { billNo, listedAs = billNo, billed, money = 0, isDeposit } = entry
  // An order shows its whole amount here, even if it was paid at once. A receipt has no billed and
  // shows what it takes off the debt: money 500 gives owed -5.
  const owed = billed ?? debtOf(entry)
  return `${isDeposit ? billNo : listedAs} owed ${yuan(owed)} money ${yuan(money)}`
}

/**
 * No impact counts as 0. The amount is in yuan, so the factor of 100 turns it into the cents that
 * yuan takes, with its sign.
 */
function signed(impact: PartnerStatementItem['accountImpact']): number {
  if (!impact) return 0
  return yuan((impact.direction === 'increase' ? 100 : -100) * impact.amount)
}

/** Without a negative zero. */
function yuan(...cents: readonly number[]): number {
  // Math.round makes -0 of -0.3, and toBe tells -0 from 0; adding 0 removes the sign.
  return Math.round(cents.reduce((sum, each) => sum + each, 0)) / 100 + 0
}
