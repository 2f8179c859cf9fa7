/**
 * A stocktake corrects the stock by what was counted less what the books said. When a pull shows that the books
 * were wrong, it has corrected the stock by a wrong amount: one that was not sent yet is given up, and of one that
 * others know already the goods are counted again.
 */

import { calculateBatchInventory, REFERENCE_TYPES, referenceFamilyOf } from '@corvane/shared/ledger'
import { roundQuantity, safeAdd, safeSubtract } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import {
  isDeleteInducedInventoryCheckRemark,
  listBatchRows,
  readSyncRecordField,
  type SyncChanges,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import type { InventoryCheckDetail } from '../../../database/models'
import {
  fetchSkuQuantitiesFromMovements,
  type SkuQuantities,
} from '../../../database/projections/stockFromMovements'
import { uniqueBy } from '../../../database/projections/unique'
import { fetchInFieldChunks } from '../../../database/queries/chunks'
import { findLastCount, keyOfGoods, readStockCounts } from '../../../database/queries/stockCounts'
import { createLogger } from '../../../log/logger'
import { describeLine, describeWithdrawal } from '../describeWithdrawal'
import { readDiscardedWork, rememberDiscardedWork } from '../discardedWork'
import { applyDbMutationPlan } from '../mutations/commit'
import { type DbMutationPlan, emptyDbMutationPlan, mergeDbMutationPlans } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import type { DiscardedWork } from '../withdrawal'
import { fetchPendingChecks, hasPendingChecks, type PendingCheck } from './pendingChecks'
import { planZeroingAnew } from './zeroingChecks'

const log = createLogger('InventoryCheckSnapshotDriftDiscard')
const STOCK_MOVED = { code: 'stock_moved' } as const

/** After a pull and before the push. Answers the stocktakes that went, of which the user will hear. */
export async function discardPendingInventoryChecksWithSnapshotDrift(
  database: Database,
): Promise<readonly DiscardedWork[]> {
  if (!(await hasPendingChecks(database))) return []
  return runSyncMutationWrite(database, async () => {
    const shops = groupBy(await fetchPendingChecks(database), ({ header }) =>
      [header.tenantId, header.shopId].join('|'),
    )
    const reviews = await Promise.all(
      [...shops.values()].map(async (checks) =>
        reviewShop(checks, await fetchStockBefore(database, checks)),
      ),
    )
    const plan = mergeDbMutationPlans(...reviews.map((review) => review.plan))
    const stale = reviews.flatMap((review) => review.discarded)
    const works = await Promise.all(stale.map((check) => describeStaleCheck(database, check)))
    const discarded = works.flat()
    await rememberDiscardedWork(database, discarded)
    await applyDbMutationPlan(database, plan)
    if (discarded.length > 0) {
      log.warn('[PULL] Discarded stale local inventory checks before push', {
        discarded: discarded.length,
        destroyedRows: plan.destroyRecords.length,
      })
    }
    return discarded
  })
}

/**
 * Goods that moved before a stocktake may arrive after it, from a device that was offline: they have left the books
 * twice then. Whoever counted them hears of it. Before the page is stored: afterwards nobody could tell what was new.
 */
export async function rememberOvertakenChecks(
  database: Database,
  pulled: SyncChanges,
  userId: string,
): Promise<void> {
  const moved = await listNewMovements(database, pulled)
  const [first] = moved
  if (!first) return
  const skus = moved.map(({ skuBusinessId }) => skuBusinessId)
  const since = Q.where('created_at', Q.gt(Math.min(...moved.map(({ createdAt }) => createdAt))))
  const countsOf = await readStockCounts(database, first.tenantId, skus, since)
  const overtaken = [...groupBy(moved, keyOfGoods).values()].flatMap((moves) => {
    // Goods that agreed with the books may have been left as they stood there.
    const last = findLastCount(countsOf(moves[0]).filter(({ line }) => hasCorrected(line)))
    const isOwn = last?.check?.operatedBy === userId
    if (!isOwn || isDeleteInducedInventoryCheckRemark(last.check.remark)) return []
    // What somebody has corrected since concerns that one alone.
    const since = moves.filter(({ isCount, createdAt }) => isCount && createdAt > last.countedAt)
    if (!last.isUnsent && differs(sumPieces(since), 0)) return []
    // The clock of the device may have been ahead, but the server had the count by then.
    const countedAt = Math.min(last.countedAt, last.line.lastModified.getTime())
    const before = moves.filter(({ createdAt }) => createdAt < countedAt)
    return differs(sumPieces(before), 0) ? [last.line] : []
  })
  if (overtaken.length === 0) return
  await runSyncMutationWrite(database, async () => {
    const works = [...groupBy(overtaken, ({ billNo }) => billNo)].map(async ([name, lines]) => {
      const earlier = await findRecount(database, name)
      return {
        what: 'recount',
        table: 'inventory_checks',
        name,
        reason: STOCK_MOVED,
        shopId: lines[0].shopId,
        lines: uniqueBy(
          [...(earlier?.lines ?? []), ...lines.map(describeLine)],
          ({ skuBusinessId }) => skuBusinessId,
        ),
      } as const
    })
    await rememberDiscardedWork(database, await Promise.all(works))
  })
}

/** Goods of the stocktake that its user is yet to hear of. */
async function findRecount(database: Database, billNo: string): Promise<DiscardedWork | undefined> {
  const untold = await readDiscardedWork(database)
  return untold.find(({ what, name }) => what === 'recount' && name === billNo)
}

interface StaleCheck {
  readonly check: PendingCheck
  readonly movedSkuIds: readonly string[]
}

interface ShopReview {
  readonly plan: DbMutationPlan
  readonly discarded: readonly StaleCheck[]
}

/** What was found of goods that stayed where they were still holds. */
async function describeStaleCheck(
  database: Database,
  { check, movedSkuIds }: StaleCheck,
): Promise<readonly DiscardedWork[]> {
  const overtaken = await findRecount(database, check.header.billNo)
  const moved = new Set([
    ...movedSkuIds,
    ...(overtaken?.lines ?? []).map(({ skuBusinessId }) => skuBusinessId),
  ])
  const differences = new Map(
    check.lines
      .filter(({ skuBusinessId }) => !moved.has(skuBusinessId))
      .map((line) => [line.skuBusinessId, safeSubtract(line.actualQuantity, line.bookQuantity)]),
  )
  const works = await describeWithdrawal(database, planRemoval(check))
  return works.map((work) => ({
    ...work,
    reason: STOCK_MOVED,
    shopId: check.header.shopId,
    lines: work.lines?.map((line) => ({
      ...line,
      difference: differences.get(line.skuBusinessId),
    })),
  }))
}

/** In the order in which they were counted: each one found the stock as those before had left it. */
function reviewShop(checks: readonly PendingCheck[], stockBefore: SkuQuantities): ShopReview {
  const stock = new Map(Object.entries(stockBefore))
  const plans: DbMutationPlan[] = []
  const discarded: StaleCheck[] = []
  for (const check of [...checks].sort(byTime)) {
    const { header, lines, laterMovements } = check
    if (isDeleteInducedInventoryCheckRemark(header.remark)) {
      // Others have sold some of it. Had they got more, the server would keep the product.
      if (findMoved(lines, stock).length > 0 && !hasGrown(lines, stock)) {
        plans.push(planZeroingAnew(check, stock))
      }
      for (const { skuBusinessId } of lines) stock.set(skuBusinessId, 0)
      continue
    }
    const movedSkuIds = findMoved(lines, stock, laterMovements)
    // A count that agreed with the books has corrected nothing that could be wrong now.
    const isWrong = lines.some(
      (line) => hasCorrected(line) && movedSkuIds.includes(line.skuBusinessId),
    )
    if (isWrong) {
      plans.push(planRemoval(check))
      discarded.push({ check, movedSkuIds })
    } else {
      for (const { skuBusinessId, bookQuantity, actualQuantity } of lines) {
        const corrected = safeAdd(stock.get(skuBusinessId) ?? 0, actualQuantity, 0 - bookQuantity)
        stock.set(skuBusinessId, corrected)
      }
    }
  }
  return { plan: mergeDbMutationPlans(...plans), discarded }
}

/** The SKUs of which the books say something else than the stocktake has seen. */
function findMoved(
  lines: PendingCheck['lines'],
  stock: ReadonlyMap<string, number>,
  laterMovements: PendingCheck['laterMovements'] = [],
): readonly string[] {
  const skus = lines.map(({ skuBusinessId }) => skuBusinessId)
  const movedSince = calculateBatchInventory(laterMovements, skus)
  return lines
    .filter(({ skuBusinessId, bookQuantity }) => {
      const stockThen = (stock.get(skuBusinessId) ?? 0) - (movedSince[skuBusinessId] ?? 0)
      return differs(bookQuantity, stockThen)
    })
    .map(({ skuBusinessId }) => skuBusinessId)
}

/** More than nothing: with -11 in the books, another device that took it to 0 has brought no goods. */
function hasGrown(lines: PendingCheck['lines'], stock: ReadonlyMap<string, number>): boolean {
  return lines.some(({ skuBusinessId, bookQuantity }) => {
    const stockNow = stock.get(skuBusinessId) ?? 0
    return stockNow > Math.max(0, bookQuantity) && differs(stockNow, bookQuantity)
  })
}

/** As if none of the stocktakes had been written. */
async function fetchStockBefore(
  database: Database,
  checks: readonly PendingCheck[],
): Promise<SkuQuantities> {
  const [first] = checks
  if (!first) return {}
  const { tenantId, shopId } = first.header
  const lines = checks.flatMap((check) => check.lines)
  const skus = [...new Set(lines.map(({ skuBusinessId }) => skuBusinessId))]
  const stock = await fetchSkuQuantitiesFromMovements(database, tenantId, shopId, skus)
  const movements = checks.flatMap((check) => check.movements)
  const corrections = calculateBatchInventory(movements, skus)
  return Object.fromEntries(
    skus.map((sku) => [sku, safeSubtract(stock[sku] ?? 0, corrections[sku] ?? 0)]),
  )
}

async function listNewMovements(database: Database, pulled: SyncChanges) {
  const rows = listBatchRows(pulled, 'stock_movements')
  const ids = rows.map(({ id }) => String(id))
  const here = await fetchInFieldChunks(database, 'stock_movements', 'id', ids)
  const known = new Set<unknown>(here.map(({ id }) => id))
  return rows
    .filter((row) => !known.has(row.id) && !row.is_deleted)
    .map((row) => ({
      tenantId: readSyncRecordField(row, 'tenant_id'),
      shopId: readSyncRecordField(row, 'shop_id'),
      skuBusinessId: readSyncRecordField(row, 'sku_business_id'),
      quantity: Number(row.quantity),
      isCount: referenceFamilyOf(String(row.reference_type)) === REFERENCE_TYPES.CHECK,
      // Goods leave when the document is written, whatever day it is given.
      createdAt: Number(row.created_at),
    }))
}

function sumPieces(movements: readonly { readonly quantity: number }[]): number {
  return safeAdd(...movements.map(({ quantity }) => quantity))
}

function hasCorrected({
  actualQuantity,
  bookQuantity,
}: Pick<InventoryCheckDetail, 'actualQuantity' | 'bookQuantity'>): boolean {
  return differs(actualQuantity, bookQuantity)
}

function differs(one: number, other: number): boolean {
  return roundQuantity(one - other) !== 0
}

function planRemoval({ header, lines, movements }: PendingCheck): DbMutationPlan {
  return { ...emptyDbMutationPlan(), destroyRecords: [header, ...lines, ...movements] }
}

function byTime({ header: a }: PendingCheck, { header: b }: PendingCheck): number {
  const timeOf = ({ completedAt, createdAt }: PendingCheck['header']) =>
    (completedAt ?? createdAt).getTime()
  return timeOf(a) - timeOf(b) || a.billNo.localeCompare(b.billNo) || a.id.localeCompare(b.id)
}
