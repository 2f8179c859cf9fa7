/** What purchases have changed of the prices in the catalogue, and what is left of that when one of them is voided. */

import { parseStoredJson } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { z } from 'zod'
import { fetchByTenantAndFieldChunks } from '../../database/queries/chunks'
import { type Bought, isStanding, type Purchases } from './purchasesOfGoods'

const catalogPricesSchema = z.object({
  costPrice: z.number().nullable(),
  retailPrice: z.number().nullable(),
})
const quoteSchema = z.object({
  supplierPrice: z.number(),
  isPackPrice: z.boolean(),
  packRatio: z.number().nullable(),
  packUnitName: z.string().nullable(),
})
const changeSchema = <Prices extends z.ZodType>(prices: Prices) =>
  z.object({
    businessId: z.string(),
    before: prices,
    after: prices,
    // The versions of the row; older logs don't name them.
    from: z.string().nullish(),
    to: z.string().nullish(),
  })
const logSchema = z.object({
  products: z.array(changeSchema(catalogPricesSchema)),
  skus: z.array(changeSchema(catalogPricesSchema)),
  suppliers: z.array(changeSchema(quoteSchema)),
  skuSuppliers: z.array(changeSchema(quoteSchema)),
})

export type PriceLog = z.infer<typeof logSchema>
export type CatalogPrices = z.infer<typeof catalogPricesSchema>
export type Quote = z.infer<typeof quoteSchema>
export interface Change<Prices> {
  readonly businessId: string
  readonly before: Prices
  readonly after: Prices
  readonly from?: string | null | undefined
  readonly to?: string | null | undefined
}

export interface UndoneChange<Price> extends Change<Price> {
  readonly purchase: Bought
}

/** The type of resource under which a purchase has its log. */
export const PRICE_LOG = 'purchase_order'

/** By the id of the purchase and the business id of the row. */
type ChangesByRow<Price> = ReadonlyMap<string, Change<Price>>

export interface PriceChanges {
  readonly costs: ChangesByRow<number | null>
  readonly retail: ChangesByRow<number | null>
  readonly quotes: ChangesByRow<Quote>
}

export async function readPriceChanges(
  database: Database,
  tenantId: string,
  purchases: Purchases,
): Promise<PriceChanges> {
  const rows = await fetchByTenantAndFieldChunks(
    database,
    'operation_logs',
    tenantId,
    'resource_id',
    [...purchases.values()].flat().map(({ purchaseId }) => purchaseId),
    [Q.where('resource_type', PRICE_LOG)],
  )
  const logs = rows.flatMap(({ resourceId, changes }) => {
    const log = logSchema.safeParse(parseStoredJson(changes)).data
    return log ? [{ purchaseId: resourceId ?? '', log }] : []
  })
  const byRow = <Prices, Price>(
    listOf: (log: PriceLog) => readonly Change<Prices>[],
    priceOf: (prices: Prices) => Price,
  ) =>
    new Map(
      logs.flatMap(({ purchaseId, log }) =>
        listOf(log).map(({ before, after, ...change }) => [
          purchaseId + change.businessId,
          { ...change, before: priceOf(before), after: priceOf(after) },
        ]),
      ),
    )
  const ofGoods = ({ products, skus }: PriceLog) => [...products, ...skus]
  const ofSuppliers = ({ suppliers, skuSuppliers }: PriceLog) => [...suppliers, ...skuSuppliers]
  return {
    costs: byRow(ofGoods, ({ costPrice }) => costPrice),
    retail: byRow(ofGoods, ({ retailPrice }) => retailPrice),
    quotes: byRow(ofSuppliers, (quote) => quote),
  }
}

/**
 * What voided purchases have changed of a row, newest first. A purchase takes over the prices of those that stand when it
 * is entered, as they have done before. Of others nothing is left: who has typed a price like theirs since means it.
 */
export function listUndone<Price>(
  businessId: string,
  purchases: readonly Bought[] = [],
  changes: ChangesByRow<Price>,
): readonly UndoneChange<Price>[] {
  const newestFirst = [...purchases].sort((one, other) => other.enteredAt - one.enteredAt)
  const own = newestFirst.find(({ isVoidedNow }) => isVoidedNow)
  if (!own) return []
  const changeOf = ({ purchaseId }: Bought) => changes.get(purchaseId + businessId)
  // Another device has found the same price meanwhile, and left this one.
  const meanwhile = new Map<unknown, Price>()
  for (const change of newestFirst.filter(isStanding).map(changeOf)) {
    if (change?.from) meanwhile.set(change.from, meanwhile.get(change.to) ?? change.after)
  }
  let since = own.enteredAt
  return newestFirst.flatMap((purchase) => {
    if (purchase.voidedAt <= since) return []
    since = Math.min(since, purchase.enteredAt)
    const change = changeOf(purchase)
    if (!change) return []
    return [{ ...change, purchase, before: meanwhile.get(change.from) ?? change.before }]
  })
}
