/** Which shop a colleague means when goods go from one to another. Only a name that is exactly its own is taken unasked. */

import {
  matchInventoryTransferShopNames,
  normalizeInventoryTransferShopName,
  type ShopNameMatch,
} from '@corvane/shared/recognition'
import {
  eligibleInventoryTransferShops,
  type TransferShopCheck,
  type TransferSide,
  validateInventoryTransferShop,
} from '@corvane/shared/records'
import type { TransferShop } from '../../queries/transferShops'
import { type CommandExecution, refuse, type ShopSelection } from './results'

export interface TransferShopPorts {
  /**
   * A function, not a value, because it is asked again after the shops were read.
   */
  readonly canUse: () => boolean
  /** Closed and deleted ones too: who names one learns why it can't be. */
  readonly listShops: () => Promise<readonly TransferShop[]>
  readonly tenantId: string
  readonly currentShopId: string
}

export interface SpokenShop {
  readonly role: TransferSide
  readonly identity: string
}

export type TransferShopResolution =
  | { readonly ok: true; readonly role: TransferSide; readonly shop: TransferShop }
  | { readonly ok: false; readonly candidates: readonly TransferShop[] }
  | Extract<TransferShopCheck, { readonly ok: false }>
  | { readonly ok: false; readonly error: string }

/**
 * Both patterns are anchored and tested on the normalised name, so the whole phrase has to fit: a
 * shop whose name merely contains 分店 is still looked up by name.
 */
const THIS_SHOP = /^(?:当前(?:门)?店|本店|这里)$/
const ANOTHER_SHOP = /^(?:另外?一?个门?店|(?:其他|目标|调入)门?店|那[个家]门?店|分店|门店|店)$/

export async function resolveTransferShop(
  { canUse, listShops, tenantId, currentShopId }: TransferShopPorts,
  { role, identity }: SpokenShop,
  execution?: CommandExecution<ShopSelection>,
): Promise<TransferShopResolution> {
  // Run before and after the read. Without an execution there is no snapshot to go stale, and only
  // the permission counts.
  const findObstacle = () => {
    if (!canUse()) return refuse('transfer_permission_required')
    return execution?.canCommit() === false ? refuse('stale_snapshot') : undefined
  }
  const before = findObstacle()
  if (before) return before
  const shops = await listShops()
  // The right or the snapshot may be lost while waiting, so an answer found before the wait
  // doesn't hold.
  const since = findObstacle()
  if (since) return since

  const context = { tenantId, currentShopId }
  const spoken = normalizeInventoryTransferShopName(identity)
  const isThisShop = THIS_SHOP.test(spoken)
  const selection = execution?.selection
  // Two are enough to tell a single match from several. Inactive shops stay in, deleted ones and
  // those of other tenants don't.
  const [named, another] = shops.filter(
    (shop) =>
      shop.tenantId === tenantId &&
      !shop.isDeleted &&
      (isThisShop
        ? shop.id === currentShopId
        : normalizeInventoryTransferShopName(shop.name) === spoken),
  )
  // Matching below sees eligible shops only and would call an inactive one not found. Checking the
  // one shop that was named gives the real reason: 西门店 yields "transfer_shop_inactive".
  if (named && !another && !selection) {
    const check = validateInventoryTransferShop(named, context, role)
    if (!check.ok) return check
  }

  const eligible = eligibleInventoryTransferShops(shops, context, role)
  const { kind, candidates } = matchShops(eligible, spoken, isThisShop, currentShopId)
  if (selection) {
    // A choice is looked up among the candidates found anew, so one that no longer fits the name
    // or the role is refused.
    const chosen = candidates.find(({ id }) => id === selection.id)
    return chosen ? { ok: true, role, shop: chosen } : refuse('transfer_shop_candidate_stale')
  }
  const [only, other] = candidates
  // A lone partial match is still asked: 南门 finds only 南门店, yet comes back as a candidate.
  if (kind === 'exact' && only && !other) return { ok: true, role, shop: only }
  return only ? { ok: false, candidates } : refuse('transfer_shop_not_found')
}

function matchShops(
  eligible: readonly TransferShop[],
  spoken: string,
  isThisShop: boolean,
  currentShopId: string,
): ShopNameMatch<TransferShop> {
  if (isThisShop) {
    return { kind: 'exact', candidates: eligible.filter(({ id }) => id === currentShopId) }
  }
  // "Another shop" names none in particular, so all eligible ones are partial matches and the user
  // chooses, even from one.
  return ANOTHER_SHOP.test(spoken)
    ? { kind: 'partial', candidates: eligible }
    : matchInventoryTransferShopNames(eligible, spoken)
}
