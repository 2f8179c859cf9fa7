/** The one way in which screens change the catalogue. What the service refuses is answered, not thrown. */

import { parseMediaReferences } from '@corvane/shared/records'
import { buildPermissionsByShopFromAuthShops } from '@corvane/shared/sync'
import { useMemo } from 'react'
import type { ProductCommand, ProductCommandResult } from '../../bookkeeping/product/commands'
import type { Refusal } from '../../bookkeeping/product/refusal'
import { deleteProductsWithInventoryZeroing } from '../../bookkeeping/product/zeroing'
import { mobileContainer } from '../../services/container'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { assertOfflineWriteAllowed } from '../../services/offline/offlinePolicy'
import { getCurrentShopPermissions } from '../../services/rights/currentShop'
import { useAuthStore } from '../../services/session/authState'
import type { SessionUser } from '../../services/session/credentials'
import { useSessionProductImageStore } from './sessionProductImages'

/**
 * Both types are derived from the ProductCommand union, so a payload can't drift from the command
 * that it belongs to.
 */
type CommandType = ProductCommand['type']
type Payload<Type extends CommandType> = Extract<ProductCommand, { readonly type: Type }>['payload']

export type ZeroAndDeleteResult =
  | {
      readonly success: true
      readonly batchSummary: {
        readonly deleted: readonly string[]
        readonly skipped: readonly string[]
      }
    }
  | { readonly success: false; readonly error: Refusal }

interface FailureTexts {
  /** For the log. */
  readonly context: string
  /**
   * Logged in place of a refusal whose message is empty.
   */
  readonly fallback: string
}

interface CommandRules extends FailureTexts {
  readonly offlineOperation: string
}

/**
 * Keyed by the command type, so a new command does not compile until it has its rules here.
 * Several commands share an offline operation: renaming a code and changing a status count as
 * product.update.
 */
const COMMANDS: Readonly<Record<CommandType, CommandRules>> = {
  CREATE_PRODUCT: {
    offlineOperation: 'product.create',
    fallback: '创建商品失败',
    context: '[useProductCommands] Create error',
  },
  UPDATE_PRODUCT: {
    offlineOperation: 'product.update',
    fallback: '更新商品失败',
    context: '[useProductCommands] Update error',
  },
  RENAME_PRODUCT_CODE: {
    offlineOperation: 'product.update',
    fallback: '重命名商品失败',
    context: '[useProductCommands] Rename error',
  },
  DELETE_PRODUCT: {
    offlineOperation: 'product.delete',
    fallback: '删除商品失败',
    context: '[useProductCommands] Delete error',
  },
  BATCH_UPDATE_STATUS: {
    offlineOperation: 'product.update',
    fallback: '批量更新状态失败',
    context: '[useProductCommands] Batch update error',
  },
  BATCH_DELETE_PRODUCT: {
    offlineOperation: 'product.delete',
    fallback: '批量删除商品失败',
    context: '[useProductCommands] Batch delete error',
  },
}

/**
 * Kept apart from COMMANDS because this action is no ProductCommand and does not go through
 * execute.
 */
const ZEROING_FAILURE: FailureTexts = {
  fallback: '清零并删除失败',
  context: '[useProductCommands] Zero-and-delete error',
}

export function useProductCommands() {
  const user = useAuthStore((state) => state.user)
  // The commands are rebuilt when the user object changes, which is what brings in new permissions
  // or another shop.
  return useMemo(() => createProductCommands(user), [user])
}

export function createProductCommands(user: SessionUser | undefined) {
  // Without a user the ids are blank. The commands still exist then, so a screen can hold them
  // before sign-in.
  const { id: userId = '', tenantId = '', shopId = '' } = user ?? {}
  const context = { tenantId, userId, permissions: getCurrentShopPermissions(user) }
  return {
    // The one command here whose context gets the shop besides tenant, user and permissions.
    createProduct: (payload: Payload<'CREATE_PRODUCT'>) =>
      execute({ type: 'CREATE_PRODUCT', context: { ...context, shopId }, payload }),

    async updateProduct(payload: Payload<'UPDATE_PRODUCT'>) {
      const result = await execute({ type: 'UPDATE_PRODUCT', context, payload })
      const images = payload.spu?.images
      // Undefined means that the update did not touch the pictures, whereas '[]' means that they
      // were taken away, so the test is for undefined and not for emptiness. A refused update
      // leaves the store as it was.
      if (result.success && images !== undefined) showImage(payload.productBusinessId, images)
      return result
    },

    renameProductCode: (payload: Payload<'RENAME_PRODUCT_CODE'>) =>
      execute({ type: 'RENAME_PRODUCT_CODE', context, payload }),

    deleteProduct: (productBusinessId: string) =>
      execute({ type: 'DELETE_PRODUCT', context, payload: { productBusinessId } }),

    batchUpdateStatus: (
      productBusinessIds: readonly string[],
      status: Payload<'BATCH_UPDATE_STATUS'>['status'],
    ) => execute({ type: 'BATCH_UPDATE_STATUS', context, payload: { productBusinessIds, status } }),

    batchDeleteProducts: (productBusinessIds: readonly string[]) =>
      execute({ type: 'BATCH_DELETE_PRODUCT', context, payload: { productBusinessIds } }),

    /** Books the stock that is left out of every shop, by a stocktake in each. */
    async deleteProductsWithInventoryZeroing(
      productBusinessIds: readonly string[],
    ): Promise<ZeroAndDeleteResult> {
      // Done here because the call does not go through execute, which makes this check for the
      // other commands. It comes before anything is booked.
      await assertOfflineWriteAllowed('product.delete')
      const { isSuperAdmin = false, shops = [] } = user ?? {}
      // Calls the imported function and not this method: the name of an object method is no
      // variable inside it. Permissions go along for each shop, since stock may lie in shops other
      // than the current one.
      const answer = await deleteProductsWithInventoryZeroing(deletionServices(), {
        ...context,
        shopId,
        productBusinessIds,
        permissionsByShop: buildPermissionsByShopFromAuthShops({
          isSuperAdmin,
          shops,
          ensureShopIds: [shopId],
        }),
        shopNameById: new Map(shops.map(({ id, name }) => [id, name || id])),
      })
      if (answer.success) {
        // The ids are copied into a new list. Skipped is an empty list in this answer.
        return { success: true, batchSummary: { deleted: [...answer.deleted], skipped: [] } }
      }
      // Picks out the two fields of a refusal, so nothing else of the answer reaches the screen.
      const { code, message } = answer
      report({ code, message }, ZEROING_FAILURE)
      return { success: false, error: { code, message } }
    },
  }
}

async function execute(command: ProductCommand): Promise<ProductCommandResult> {
  const { offlineOperation, ...texts } = COMMANDS[command.type]
  // Throws before the service is reached, so a write that is not allowed offline rejects, in
  // contrast to the refusals that are returned.
  await assertOfflineWriteAllowed(offlineOperation)
  // Resolved at each call, so a service that is registered later is still the one that gets used.
  const result = await mobileContainer.resolve('PRODUCT_EDIT_COMMAND_SERVICE').execute(command)
  // Of goods that are left the screen asks whether they may be booked out.
  if (!result.success && result.error.code !== 'INVENTORY_NOT_ZERO') report(result.error, texts)
  return result
}

function report({ message }: Refusal, { context, fallback }: FailureTexts): void {
  // Wrapped in an Error because a refusal is a plain object. A DELETE_PRODUCT refusal with an
  // empty message is logged as 删除商品失败.
  ErrorHandler.handleSilent(new Error(message || fallback), context)
}

function deletionServices() {
  // Taken off the container and called on its own, so resolve has to work without `this`.
  const { resolve } = mobileContainer
  return {
    database: resolve('DATABASE'),
    eventStore: resolve('EVENT_STORE'),
    operationLogService: resolve('OPERATION_LOG_SERVICE'),
    stockWriteCostPolicyService: resolve('STOCK_WRITE_COST_POLICY_SERVICE'),
  }
}

function showImage(productBusinessId: string, images: string): void {
  // Read through getState, since this runs after an await and outside of rendering, where the hook
  // can't be used.
  const { setProductImage, clearProductImage } = useSessionProductImageStore.getState()
  // The first picture stands for the product in lists. If there is none, the entry is removed
  // rather than left at an older picture.
  const [image] = parseMediaReferences(images)
  if (image) setProductImage(productBusinessId, image)
  else clearProductImage(productBusinessId)
}
