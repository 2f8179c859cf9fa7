/** Which shops a transfer may go from and to. */

export interface TransferShop {
  readonly id: string
  readonly tenantId: string
  readonly isDeleted: boolean
  readonly status: string
}

interface TransferContext {
  readonly tenantId?: string | null | undefined
  readonly currentShopId?: string | null | undefined
}

export type TransferSide = 'source' | 'target'

export const INVENTORY_TRANSFER_SHOP_MESSAGES = {
  transfer_shop_not_found: '当前租户下未找到该门店，请重新选择',
  transfer_shop_inactive: '门店已停用，请选择正常营业的门店',
  transfer_source_shop_mismatch: '调出店必须是当前门店，请先切换当前门店，再重新填写调拨单',
  transfer_same_shop: '调入店不能与调出店相同，请重新选择',
} as const

type TransferShopError = keyof typeof INVENTORY_TRANSFER_SHOP_MESSAGES

export type TransferShopCheck =
  | { readonly ok: true }
  | {
      readonly ok: false
      readonly error: TransferShopError
      readonly message: string
      readonly field: 'sourceShopId' | 'targetShopId'
    }

export interface TransferShopIds {
  readonly currentShopId?: string | null | undefined
  readonly sourceShopId?: string | null | undefined
  readonly targetShopId?: string | null | undefined
}

export function validateInventoryTransferShopIds(ids: TransferShopIds): TransferShopCheck {
  const { currentShopId, sourceShopId, targetShopId } = ids
  if (sourceShopId !== currentShopId) return refusal('transfer_source_shop_mismatch', 'source')
  if (targetShopId === sourceShopId) return refusal('transfer_same_shop', 'target')
  return { ok: true }
}

export function validateInventoryTransferShop(
  shop: TransferShop | undefined,
  context: TransferContext,
  side: TransferSide,
): TransferShopCheck {
  const { tenantId, currentShopId } = context
  const isKnown = tenantId && currentShopId && shop?.tenantId === tenantId && !shop.isDeleted
  if (!shop || !isKnown) return refusal('transfer_shop_not_found', side)
  if (shop.status !== 'active') return refusal('transfer_shop_inactive', side)
  return validateInventoryTransferShopIds({
    currentShopId,
    sourceShopId: side === 'source' ? shop.id : currentShopId,
    targetShopId: side === 'target' ? shop.id : '',
  })
}

export function eligibleInventoryTransferShops<Shop extends TransferShop>(
  shops: readonly Shop[],
  context: TransferContext,
  side: TransferSide,
): Shop[] {
  return shops.filter((shop) => validateInventoryTransferShop(shop, context, side).ok)
}

export function validateInventoryTransferShops(
  shops: readonly TransferShop[],
  ids: TransferShopIds & TransferContext,
): TransferShopCheck {
  const byIds = validateInventoryTransferShopIds(ids)
  if (!byIds.ok) return byIds
  const shopOf = (id: string | null | undefined) => shops.find((shop) => shop.id === id)
  const source = validateInventoryTransferShop(shopOf(ids.sourceShopId), ids, 'source')
  return source.ok ? validateInventoryTransferShop(shopOf(ids.targetShopId), ids, 'target') : source
}

function refusal(error: TransferShopError, side: TransferSide): TransferShopCheck {
  const field = side === 'source' ? 'sourceShopId' : 'targetShopId'
  return { ok: false, error, message: INVENTORY_TRANSFER_SHOP_MESSAGES[error], field }
}
