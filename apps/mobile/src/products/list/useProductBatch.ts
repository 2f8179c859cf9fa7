/*
 * Keeps a selection of products in a reducer and runs batch commands on it. Each command goes
 * through `busily`, which marks the state as updating around the work, and then through `run`,
 * which leaves batch mode and shows a toast if the change went through. Taking off sale and
 * deleting ask before they run. A delete that meets blocked products stops and puts them into
 * `blocked`, from where the user either keeps them or has the stock zeroed and the selection
 * deleted.
 */
import { useReducer, useState } from 'react'
import type { ProductCommandResult } from '../../bookkeeping/product/commands'
import { type BlockedProduct, deletePrecheck } from '../../bookkeeping/product/deletion'
import { useDatabase } from '../../database/DatabaseProvider'
import { useProductCommands } from '../../screenData/products/useProductCommands'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { useSessionShop } from '../../services/session/useSessionShop'
import { showToast } from '../../services/toastStore'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { changeProducts } from '../changes'
import { useOffSaleQuestion } from '../useOffSaleQuestion'
import { initialBatchModeState, productBatchModeReducer } from './batchMode'

/** Several products of the list, put on sale, taken off it or deleted in one go. */
export function useProductBatch() {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const commands = useProductCommands()
  const mayTakeOffSale = useOffSaleQuestion()
  const [state, dispatch] = useReducer(productBatchModeReducer, undefined, initialBatchModeState)
  const [blocked, setBlocked] = useState<readonly BlockedProduct[]>([])
  // Taken from the state at each render, so the question, the command and the count in the toast
  // of one tap speak of the same products, even after `exitBatch`.
  const productBusinessIds = [...state.selected]

  /** The buttons rest from the first tap on: a second one would ask again. */
  const busily = async (work: () => Promise<unknown>) => {
    dispatch({ type: 'setUpdating', updating: true })
    // The catch lets the next line run after a failure too; without it the buttons would stay at
    // rest.
    await work().catch((error: unknown) => ErrorHandler.handle(error))
    dispatch({ type: 'setUpdating', updating: false })
  }
  const run = async (title: string, change: () => Promise<ProductCommandResult>) => {
    // When the change does not go through, the selection and the blocked products stay as they
    // are.
    if (!(await changeProducts(title, change))) return
    setBlocked([])
    dispatch({ type: 'exitBatch' })
    // `slice(2)` cuts 批量 off the title: 批量上架 with 3 products becomes 已上架 3 个商品. A title that
    // starts otherwise would lose part of its verb.
    const notice = `已${title.slice(2)} ${productBusinessIds.length} 个商品`
    showToast(notice)
  }

  return {
    ...state,
    isChoosing: state.mode === 'batch',
    toggleMode: () => dispatch({ type: 'toggleBatchMode' }),
    exit: () => dispatch({ type: 'exitBatch' }),
    toggle: (id: string) => dispatch({ type: 'toggleSelection', id }),
    activate: () =>
      busily(() => run('批量上架', () => commands.batchUpdateStatus(productBusinessIds, 'active'))),
    deactivate: () =>
      busily(async () => {
        if (!(await mayTakeOffSale('batch', productBusinessIds))) return
        await run('批量下架', () => commands.batchUpdateStatus(productBusinessIds, 'inactive'))
      }),
    /** One question for the whole selection. */
    remove: () =>
      busily(async () => {
        const precheck = await deletePrecheck(database, tenantId, productBusinessIds)
        // One blocked product stops the delete of the whole selection. The selection stays,
        // because `zeroAndRemove` works on all of it and not just on the blocked products.
        if (precheck.blocked.length > 0) return setBlocked(precheck.blocked)
        const message = `删除选中的 ${productBusinessIds.length} 个商品？`
        if (await askIfSure({ title: '批量删除', message, answer: '删除' })) {
          await run('批量删除', () => commands.batchDeleteProducts(productBusinessIds))
        }
      }),
    /** The chosen products that still have stock. */
    blocked,
    keepBlocked: () => setBlocked([]),
    zeroAndRemove: () =>
      busily(() =>
        run('批量删除', () => commands.deleteProductsWithInventoryZeroing(productBusinessIds)),
      ),
  }
}
