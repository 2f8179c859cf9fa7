/** Deletes products. Those that still have stock need a stocktake in every shop that has some, in the same batch. */

import {
  INVENTORY_SALE_PRODUCT_CODE,
  SYSTEM_SEED_PROTECTED_ERROR_CODE,
  systemSeedProductProtectedMessage,
} from '@corvane/shared/catalog'
import {
  buildDeleteInducedInventoryCheckRemark,
  evaluateDeleteInducedZeroingAuthz,
  type PermissionsByShop,
  planDeleteInducedInventoryZeroing,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { buildUserSyncWriteOptions } from '../../services/rights/writeOptions'
import { generateOrderBillNo } from '../../services/sync/orders/billNumber'
import { prepareInventoryCheckOps } from '../check/operations'
import { dbWriter } from '../dbWriter'
import type { EventStore } from '../eventStore'
import { loadDocumentLineSnapshotsBySkuBusinessIds } from '../lineSnapshots'
import type { StockWriteCostPolicyService } from '../services/costs'
import type { OperationLogService } from '../services/operationLog'
import type { ProductCommandContext } from './commandContext'
import {
  collectNonZeroSkuShopBalancesForProducts,
  loadProductSoftDeleteEntries,
  type NonZeroSkuShopBalance,
  type ProductSoftDeleteEntry,
  partitionDeletableProductIds,
  prepareProductSoftDeleteOps,
} from './deletion'
import { ProductRefusal, productRefusalOf, type Refusal } from './refusal'

export interface ProductDeletionServices {
  readonly database: Database
  readonly eventStore: EventStore
  readonly operationLogService: OperationLogService
  readonly stockWriteCostPolicyService: StockWriteCostPolicyService
}

/**
 * The context of the command is part of the deletion itself, so the same object also supplies the
 * rights for the write.
 */
export interface ProductDeletion extends ProductCommandContext {
  readonly productBusinessIds: readonly string[]
}

/**
 * shopId is the shop in which the user is acting; the shops whose stock gets zeroed follow from
 * the balances. The names serve only for messages.
 */
export interface ZeroingDeletion extends ProductDeletion {
  readonly shopId: string
  readonly permissionsByShop: PermissionsByShop
  readonly shopNameById: ReadonlyMap<string, string>
}

export type ZeroingAnswer =
  | { readonly success: true; readonly deleted: readonly string[] }
  | ({ readonly success: false } & Refusal)

/** Of products without stock. Answers with those that it has deleted. */
export function deleteProducts(
  services: ProductDeletionServices,
  deletion: ProductDeletion,
): Promise<readonly string[]> {
  // Any balance that is left stops the whole deletion, also for products without stock. The
  // message names only the first one. Without balances there is nothing to prepare besides the
  // removal.
  return writeDeletion(services, deletion, async (_, balances) => {
    const [left] = balances
    if (!left) return () => []
    throw new ProductRefusal('INVENTORY_NOT_ZERO', `商品「${left.productCode}」还有库存`)
  })
}

/**
 * Unlike deleteProducts, it answers with a refusal instead of throwing one. Errors from the reads,
 * the checks and the write all pass through productRefusalOf.
 */
export async function deleteProductsWithInventoryZeroing(
  services: ProductDeletionServices,
  deletion: ZeroingDeletion,
): Promise<ZeroingAnswer> {
  try {
    const deleted = await writeDeletion(services, deletion, async (entries, balances) => {
      // The rights are settled before costs and snapshots are read and before any stocktake is
      // prepared.
      assertMayZero(deletion, balances)
      return readZeroing(services, deletion, entries, balances)
    })
    return { success: true, deleted }
  } catch (error) {
    return { success: false, ...productRefusalOf(error) }
  }
}

/** `readStock` settles what to do about stock that is left, before anything is prepared. */
function writeDeletion(
  { database, operationLogService }: ProductDeletionServices,
  deletion: ProductDeletion,
  readStock: (
    entries: readonly ProductSoftDeleteEntry[],
    balances: readonly NonZeroSkuShopBalance[],
  ) => Promise<() => readonly Model[]>,
): Promise<readonly string[]> {
  const { tenantId, userId, productBusinessIds } = deletion
  return dbWriter(
    database,
    async () => {
      // One protected product refuses the whole batch, even if the others could be deleted.
      const split = await partitionDeletableProductIds(database, tenantId, productBusinessIds)
      if (split.hasSystemProtected) {
        throw new ProductRefusal(
          SYSTEM_SEED_PROTECTED_ERROR_CODE,
          systemSeedProductProtectedMessage(INVENTORY_SALE_PRODUCT_CODE),
        )
      }
      const { candidateIds } = split
      // Ids without a product are dropped as long as at least one is found. The answer therefore
      // lists what was deleted, which can be less than what was asked for.
      const { found } = await loadProductSoftDeleteEntries(database, tenantId, candidateIds)
      if (found.length === 0) throw new ProductRefusal('PRODUCT_NOT_FOUND', '商品不存在或已删除')
      const balances = await collectNonZeroSkuShopBalancesForProducts(
        database,
        tenantId,
        candidateIds,
      )
      // The stock step works in two halves: everything that has to be awaited happens here, and
      // the function it returns prepares without waiting. WatermelonDB expects prepared records to
      // reach their batch with no asynchronous work in between.
      const prepareStock = await readStock(found, balances)
      const removal = { operationLogService, tenantId, userId, entries: found }
      // The stocktakes and the removal go into one batch, so stock isn't zeroed for a product that
      // then remains. The stocktakes are prepared first, while the products are still untouched.
      return {
        ops: [...prepareStock(), ...prepareProductSoftDeleteOps(removal)],
        result: found.map(({ productBusinessId }) => productBusinessId),
      }
    },
    buildUserSyncWriteOptions(deletion),
  )
}

/**
 * Throws unless the user may delete and take stock wherever stock is left. The refusal carries the
 * code of the missing right and names the shops concerned.
 */
function assertMayZero(
  { shopId: actingShopId, permissionsByShop, shopNameById }: ZeroingDeletion,
  balances: readonly NonZeroSkuShopBalance[],
): void {
  // One entry for each balance, so a shop with several SKUs left occurs several times.
  const targetShopIds = balances.map(({ shopId }) => shopId)
  const right = evaluateDeleteInducedZeroingAuthz({
    actingShopId,
    targetShopIds,
    permissionsByShop,
  })
  if (right.ok) return
  // A shop without a known name appears by its id, so the message never has a gap.
  const shops = right.missingShopIds.map((shopId) => shopNameById.get(shopId) ?? shopId).join('、')
  // Every code other than the missing right to delete is worded as a missing right to take stock.
  const action = right.code === 'MISSING_PRODUCT_DELETE_PERMISSION' ? '删除商品' : '盘点'
  throw new ProductRefusal(right.code, `没有在「${shops}」${action}的权限`)
}

/**
 * Loads what the stocktakes need and returns the function that prepares them. Nothing is prepared
 * before writeDeletion calls it.
 */
async function readZeroing(
  { database, eventStore, stockWriteCostPolicyService }: ProductDeletionServices,
  { tenantId, userId: operatedBy }: ZeroingDeletion,
  entries: readonly ProductSoftDeleteEntry[],
  balances: readonly NonZeroSkuShopBalance[],
): Promise<() => readonly Model[]> {
  // A SKU with stock in two shops stands here twice; its snapshot and cost are looked up by SKU
  // and serve both.
  const skuIds = balances.map(({ skuBusinessId }) => skuBusinessId)
  const [snapshotBySkuBusinessId, costMap] = await Promise.all([
    loadDocumentLineSnapshotsBySkuBusinessIds(database, tenantId, skuIds),
    stockWriteCostPolicyService.readPieceCosts(tenantId, skuIds),
  ])
  const codes = new Map(entries.map(({ current }) => [current.businessId, current.code]))
  const context = { database, eventStore, tenantId, snapshotBySkuBusinessId, costMap }
  // Each shop in the plan gets its own stocktake, with its own bill number and a remark on its own
  // products. If SKUs are left in shops A and B, there are two stocktakes.
  return () =>
    planDeleteInducedInventoryZeroing(balances).flatMap(({ shopId, lines }) => {
      // One code for each line, so a product with three SKUs left in the shop is passed three
      // times.
      const productCodes = lines.map((line) => codes.get(line.productBusinessId) ?? '')
      const remark = buildDeleteInducedInventoryCheckRemark({ productCodes })
      const billNo = generateOrderBillNo('inventory_checks')
      const header = { shopId, billNo, checkDate: new Date(), operatedBy, remark }
      const details = lines.map((line) => {
        // The cost is undefined if the policy service gave none for the SKU.
        return { ...line, costPrice: costMap.get(line.skuBusinessId) }
      })
      return prepareInventoryCheckOps({ ...context, header, details }).ops
    })
}
