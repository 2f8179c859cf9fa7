/** Stock as such: what there is, what moved it, and the two documents that correct it and carry it elsewhere. */

import {
  assertInventoryCheckForPersistence,
  assertInventoryTransferForPersistence,
  ValidationError,
  validateInventoryTransferShops,
} from '@corvane/shared/records'
import {
  DELETE_INDUCED_INVENTORY_CHECK_REMARK_PREFIX,
  DELETE_INDUCED_INVENTORY_CHECK_VOID_ERROR,
  isDeleteInducedInventoryCheckRemark,
} from '@corvane/shared/sync'
import { type Model, Q } from '@nozbe/watermelondb'
import { describeSku } from '../../cart/describeSku'
import type { CartItem } from '../../cart/line'
import { recordsOf } from '../../database/models'
import { assertCanWriteSyncTable, hasSyncWritePermission } from '../../services/rights/writeOptions'
import { hasEmptiedRemoved } from '../check/emptied'
import {
  buildInventoryCheckSubmitDetailsFromMaterialized,
  type InventoryCheckSubmitDetail,
  prepareInventoryCheckOps,
} from '../check/operations'
import { readCorrectedSkus } from '../check/recounted'
import type { EventStore } from '../eventStore'
import { inventoryCheckEvents, inventoryTransferEvents } from '../events'
import { buildDocumentLineSnapshotCore } from '../lineSnapshots'
import { withPresentNames } from '../materialise/presentNames'
import { analyseSubmitLines, prepareGoods } from '../materialise/submitLines'
import { prepareTransfer } from '../rows/transfer'
import type { MaterializedItem } from '../submitLine'
import { type CancelDocumentInput, cancelDocument } from './cancelDocument'
import { createStockReads, type StockReads } from './stockReads'
import { authorOf, type DocumentInput, type WrittenDocument, writeDocument } from './writeDocument'

/**
 * Offers the stock reads together with creating and voiding stocktakes and transfers. Both
 * creations take the same path: the write permission is checked, the lines are analysed under
 * their present names, and writeDocument then calls back for the records to write. Inside that
 * callback missing goods are prepared first, the checks run on the resulting lines, and the
 * document's records are returned in one list with the goods they refer to. A check that throws
 * there keeps the list from being returned.
 */
export interface InventoryCheckInput extends DocumentInput {
  readonly items: readonly CartItem[]
}

export interface InventoryTransferInput extends DocumentInput {
  /** The goods leave the shop in which the transfer is entered. */
  readonly targetShopId: string
  readonly items: readonly CartItem[]
}

export interface InventoryService extends StockReads {
  createInventoryCheck(input: InventoryCheckInput): Promise<WrittenDocument>
  cancelInventoryCheck(input: CancelDocumentInput): Promise<void>
  createInventoryTransfer(input: InventoryTransferInput): Promise<WrittenDocument>
  cancelInventoryTransfer(input: CancelDocumentInput): Promise<void>
}

export function createInventoryService(store: EventStore): InventoryService {
  return {
    ...createStockReads(store.database),
    createInventoryCheck: (input) => check(store, input),
    // The callback can veto the void by throwing. It asks hasEmptiedRemoved about the goods and
    // doesn't read the remark, so a stocktake of goods that are still there can be voided whatever
    // was written on it.
    cancelInventoryCheck: (input) =>
      cancelDocument(store, inventoryCheckEvents, input, async () => {
        if (!(await hasEmptiedRemoved(store.database, input))) return
        throw new ValidationError(DELETE_INDUCED_INVENTORY_CHECK_VOID_ERROR)
      }),
    createInventoryTransfer: (input) => transfer(store, input),
    cancelInventoryTransfer: (input) => cancelDocument(store, inventoryTransferEvents, input),
  }
}

async function check(store: EventStore, input: InventoryCheckInput): Promise<WrittenDocument> {
  assertCanWriteSyncTable(input.permissions, { table: 'inventory_checks', label: '盘点' })
  // This prefix is how the shared rules recognise a stocktake that came from a deletion, so one
  // entered by a user may not start with it.
  if (isDeleteInducedInventoryCheckRemark(input.remark)) {
    throw new ValidationError(`备注不能以「${DELETE_INDUCED_INVENTORY_CHECK_REMARK_PREFIX}」开头`)
  }
  const submitted = analyseSubmitLines(
    'inventoryCheck',
    await withPresentNames(store.database, input.tenantId, input.items),
  )
  return writeDocument(store, input, async (entry) => {
    const { database } = store
    // A line without a difference is normally dropped. For a SKU that an earlier count corrected
    // it is kept as a confirmation, so that voiding the earlier count doesn't undo it: after a
    // count from 10 to 6, a second count of 6 still gets its line.
    const corrected = await readCorrectedSkus(database, input, input.items)
    const goods = await prepareGoods(database, authorOf(input), [submitted])
    const lines = goods.linesOf(submitted)
    // This has to follow prepareGoods, which shows the SKUs that the lines would add. The new
    // records are only prepared at this point.
    assertMayCreateSkus(input, goods.ops, lines)
    const details = buildInventoryCheckSubmitDetailsFromMaterialized(lines, corrected)
    // The details are searched for doubles, not the lines: counts of 4 and 10 against a book of 10
    // leave one detail and pass, while 4 and 6 leave two and are refused.
    assertCountedOnce(details, lines)
    assertInventoryCheckForPersistence(input, details)
    // Keyed by SKU, so where two lines name the same one, the later line supplies the snapshot and
    // the cost.
    const bySku = <Value>(read: (line: MaterializedItem) => Value) =>
      new Map(lines.map((line) => [line.skuBusinessId, read(line)]))
    const { ops } = prepareInventoryCheckOps({
      database,
      eventStore: store,
      tenantId: entry.tenantId,
      header: { ...entry, checkDate: entry.occurredAt },
      details,
      snapshotBySkuBusinessId: bySku(buildDocumentLineSnapshotCore),
      costMap: bySku(({ costPrice }) => costPrice ?? 0),
    })
    return [...ops, ...goods.ops]
  })
}

/** Who may only count can't enter goods in a colour and size that the catalogue lacks, and is told in which. */
function assertMayCreateSkus(
  { permissions }: DocumentInput,
  ops: readonly Model[],
  lines: readonly MaterializedItem[],
): void {
  // The right to add SKUs settles it at once. Without it, only lines that need a new SKU are
  // refused; other prepared records pass.
  if (hasSyncWritePermission(permissions, { table: 'product_skus' })) return
  // A line needs a new SKU when its skuId is the id of a record prepared just now. Existing SKUs
  // aren't among the ops to be created, so their lines don't match.
  const created = new Set(ops.map(({ id }) => id))
  const line = lines.find(({ skuId }) => created.has(skuId))
  if (!line) return
  const name = [line.productCode, line.colorName, line.sizeName].join(' ')
  throw new ValidationError(`商品库里没有「${name}」，您也没有新增规格的权限，请联系管理员添加`)
}

/** Each line counts from the same book stock: both differences together would be wrong. */
function assertCountedOnce(
  details: readonly InventoryCheckSubmitDetail[],
  lines: readonly MaterializedItem[],
): void {
  const ids = details.map(({ skuBusinessId }) => skuBusinessId)
  // indexOf gives the first place of an id, so a later place means a repeat: in [a, b, a] the last
  // a stands at 2 but is first found at 0. Without a repeat `twice` is undefined, no line matches
  // it, and nothing is thrown.
  const twice = ids.find((id, index) => ids.indexOf(id) !== index)
  const line = lines.find(({ skuBusinessId }) => skuBusinessId === twice)
  if (line) throw new ValidationError(`「${describeSku(line)}」盘点了两次，请只保留一个数量`)
}

async function transfer(
  store: EventStore,
  input: InventoryTransferInput,
): Promise<WrittenDocument> {
  const { database } = store
  const { tenantId, shopId, targetShopId } = input
  // The current shop and the source are the same id, because a transfer is entered where the goods
  // leave.
  const ids = { tenantId, currentShopId: shopId, sourceShopId: shopId, targetShopId }
  assertCanWriteSyncTable(input.permissions, { table: 'inventory_transfers', label: '调拨' })
  const submitted = analyseSubmitLines(
    'inventoryTransfer',
    await withPresentNames(store.database, input.tenantId, input.items),
  )
  return writeDocument(store, input, async (entry) => {
    // All shops of the tenant are loaded, as the validation is given both ends of the transfer by
    // id. It also turns down a target equal to the source, with a message meant for the user.
    const shops = await recordsOf(database, 'shops').query(Q.where('tenant_id', tenantId)).fetch()
    const allowed = validateInventoryTransferShops(shops, ids)
    if (!allowed.ok) throw new ValidationError(allowed.message)
    const goods = await prepareGoods(database, authorOf(input), [submitted])
    const lines = goods.linesOf(submitted)
    // The same limit as for a stocktake: a transfer can't bring a new colour and size into the
    // catalogue for someone without the right to add SKUs.
    assertMayCreateSkus(input, goods.ops, lines)
    assertInventoryTransferForPersistence({ ...input, ...ids, items: lines })
    return [...prepareTransfer(store, entry, { targetShopId, lines }), ...goods.ops]
  })
}
