import { UserFacingError } from '@corvane/shared/records'
import { useRef, useState } from 'react'
import type { CartScene } from '../../cart/scenes'
import { useProductDraftHandoffStore, useSalesProductDraftHandoffStore } from '../../handoff/stores'
import { useProductCommands } from '../../screenData/products/useProductCommands'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { setProductListLeaveIntent } from '../list/leaveIntent'
import type { ProductFormTarget } from './formStart'
import { pushProductCreateReturnHandoff } from './returnHandoff'
import {
  buildNewProduct,
  buildProductUpdate,
  buildPurchaseDraftHandoff,
  buildSalesDraftToSave,
} from './save'
import type { ProductForm } from './useProductForm'

interface ProductSaving {
  readonly target: ProductFormTarget
  readonly form: ProductForm
  readonly returnToCartScene: CartScene | undefined
  /** Finishes fields that are still edited, and waits for a picture on its way. */
  readonly settle: () => Promise<void>
  /** Tells the user what is wrong; false when something is. */
  readonly confirmIsValid: () => Promise<boolean>
  readonly onSaved: () => void
}

/** Writes the product, or hands it to the cart whose line it is. Once at a time. */
export function useSaveProduct({
  target,
  form,
  returnToCartScene,
  settle,
  confirmIsValid,
  onSaved,
}: ProductSaving) {
  const [isSaving, setSaving] = useState(false)
  // Two quick taps come before the button has been drawn anew.
  const isRunning = useRef(false)
  const { createProduct, updateProduct } = useProductCommands()

  const write = async (): Promise<string | undefined> => {
    const typed = form.readForSaving()
    if (target.kind === 'purchase-draft') {
      const handoff = buildPurchaseDraftHandoff(target.draft, typed)
      useProductDraftHandoffStore.getState().push(handoff)
      return undefined
    }
    if (target.kind === 'sales-draft') {
      const handoff = buildSalesDraftToSave(target.draft, typed)
      useSalesProductDraftHandoffStore.getState().push(handoff)
      return undefined
    }
    if (target.kind === 'stored') {
      const { productBusinessId } = target.product
      const result = await updateProduct(buildProductUpdate(target.product, typed))
      if (!result.success) return result.error.message
      setProductListLeaveIntent({ kind: 'edit', productBusinessId })
      return undefined
    }
    const { productBusinessId } = target
    const result = await createProduct(buildNewProduct(productBusinessId, typed))
    if (!result.success) return result.error.message
    setProductListLeaveIntent({ kind: 'create', productBusinessId })
    if (returnToCartScene) pushProductCreateReturnHandoff(returnToCartScene, productBusinessId)
    return undefined
  }

  /** False when it could not be saved; the user has been told why. */
  const save = async (): Promise<boolean> => {
    if (isRunning.current) return false
    isRunning.current = true
    setSaving(true)
    try {
      await settle()
      if (!(await confirmIsValid())) return false
      const refusal = await write()
      if (refusal === undefined) onSaved()
      else ErrorHandler.handleWithTitle(new UserFacingError(refusal), '保存失败')
      return refusal === undefined
    } catch (error) {
      ErrorHandler.handleWithTitle(error, '保存失败', 'Save product')
      return false
    } finally {
      isRunning.current = false
      setSaving(false)
    }
  }
  return { isSaving, save }
}
