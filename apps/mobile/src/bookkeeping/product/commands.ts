/** The one way in which screens change products. A refusal is an answer that says what the user can do about it. */

import type { Model } from '@nozbe/watermelondb'
import {
  assertCanWriteSyncTable,
  buildUserSyncWriteOptions,
} from '../../services/rights/writeOptions'
import { dbWriter } from '../dbWriter'
import { withPresentSkuNames } from '../materialise/presentNames'
import {
  assertValidBatchIds,
  assertValidContext,
  type ProductCommandContext,
} from './commandContext'
import { type NewProduct, prepareCatalog } from './creation'
import { productRefusalOf, type Refusal } from './refusal'
import { handleBatchUpdateProductStatus, type StatusChange } from './status'
import { type ProductUpdate, prepareProductUpdate } from './update'
import { deleteProducts, type ProductDeletionServices } from './zeroing'

/**
 * Keyed by command type, and ProductCommand is derived from these keys. A new entry also needs a
 * case in run: execute ignores what run returns, so a type without a case would be reported as a
 * success.
 */
interface Payloads {
  readonly CREATE_PRODUCT: NewProduct
  readonly UPDATE_PRODUCT: ProductUpdate
  readonly RENAME_PRODUCT_CODE: Rename
  readonly DELETE_PRODUCT: { readonly productBusinessId: string }
  readonly BATCH_DELETE_PRODUCT: { readonly productBusinessIds: readonly string[] }
  readonly BATCH_UPDATE_STATUS: StatusChange
}

interface Rename extends Pick<ProductUpdate, 'productBusinessId' | 'spu'> {
  readonly newCode: string
}

type CommandType = keyof Payloads

/**
 * Indexing the mapped type by its own keys gives a union with one member per command type. That
 * lets the switch in run narrow the payload from the type alone.
 */
export type ProductCommand = {
  readonly [Type in CommandType]: {
    readonly type: Type
    readonly context: ProductCommandContext
    readonly payload: Payloads[Type]
  }
}[CommandType]

export type ProductCommandResult =
  { readonly success: true } | { readonly success: false; readonly error: Refusal }

export interface ProductEditCommandService {
  execute(command: ProductCommand): Promise<ProductCommandResult>
}

export function createProductEditCommandService(
  services: ProductDeletionServices,
): ProductEditCommandService {
  return {
    async execute(command) {
      try {
        assertValidContext(command.context)
        // The await has to stay: without it a failed write would reject after success was already
        // returned, and the catch below would never turn it into a refusal.
        await run(services, command)
        return { success: true }
      } catch (error) {
        return { success: false, error: productRefusalOf(error) }
      }
    },
  }
}

async function run(services: ProductDeletionServices, command: ProductCommand): Promise<unknown> {
  const { database } = services
  const { context } = command
  switch (command.type) {
    case 'CREATE_PRODUCT':
      return write(services, context, 'create', async () => {
        const author = { ...context, shopId: context.shopId ?? '' }
        // The names are looked up inside the callback, so nothing is read for a creation until
        // write has checked the rights.
        const skus = await withPresentSkuNames(database, author.tenantId, command.payload.skus)
        const products = [{ ...command.payload, skus }]
        return (await prepareCatalog(database, author, { products })).ops
      })
    case 'UPDATE_PRODUCT':
      return write(services, context, 'update', () =>
        prepareProductUpdate(database, context, command.payload),
      )
    case 'RENAME_PRODUCT_CODE': {
      // The new code moves into a nested rename, so { productBusinessId, spu, newCode: 'B2' }
      // reaches prepareProductUpdate as { productBusinessId, spu, rename: { newCode: 'B2' } }. A
      // rename thus takes the same path as an ordinary update.
      const { newCode, ...update } = command.payload
      const renaming = { ...update, rename: { newCode } }
      return write(services, context, 'update', () =>
        prepareProductUpdate(database, context, renaming),
      )
    }
    case 'DELETE_PRODUCT':
      // One deletion is a batch of one, so both commands pass the same checks in remove.
      return remove(services, context, [command.payload.productBusinessId])
    case 'BATCH_DELETE_PRODUCT':
      return remove(services, context, command.payload.productBusinessIds)
    case 'BATCH_UPDATE_STATUS':
      return handleBatchUpdateProductStatus(services, command)
  }
}

function write(
  { database }: ProductDeletionServices,
  context: ProductCommandContext,
  operation: 'create' | 'update',
  prepare: () => Promise<readonly Model[]>,
): Promise<void> {
  const label = operation === 'create' ? '新增商品' : '修改商品'
  // This runs before prepare is called. It may throw synchronously, since write isn't async, but
  // run is, so execute still sees a rejected promise.
  assertCanWriteSyncTable(context.permissions, { table: 'products', operation, label })
  // The operations are prepared inside the build function, leaving it to dbWriter when that
  // happens. The result is undefined because screens learn only whether the command succeeded.
  const build = async () => ({ ops: await prepare(), result: undefined })
  return dbWriter(database, build, buildUserSyncWriteOptions(context))
}

async function remove(
  services: ProductDeletionServices,
  context: ProductCommandContext,
  productBusinessIds: readonly string[],
): Promise<unknown> {
  assertValidBatchIds(productBusinessIds)
  // Deleting asks for the right to update, with a record marked as deleted, because the rows
  // aren't removed but get a further version.
  assertCanWriteSyncTable(context.permissions, {
    table: 'products',
    operation: 'update',
    record: { eventType: 'deleted', isDeleted: true },
    label: '删除商品',
  })
  return deleteProducts(services, { ...context, productBusinessIds })
}
