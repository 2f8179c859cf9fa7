import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { useState } from 'react'
import type { CartAddOptions } from '../../../cart/adding/request'
import { isListingLocked } from '../../../cart/policies/productSearch'
import type { CartScene } from '../../../cart/scenes'
import { useDatabase } from '../../../database/DatabaseProvider'
import {
  type BarcodeAmbiguousGroup,
  type BarcodePickerCandidate,
  lookupBarcodeScanCandidatesForIdentities,
  prepareBarcodeDisambiguationPickerGroups,
  resolveBarcodeIdentitiesBatch,
} from '../../../ocr/scan/barcodes'
import { deriveBarcodeScanSessionOutcome } from '../../../ocr/scan/sessionOutcome'
import { useHangtagCamera } from '../../../ocr/scan/useHangtagCamera'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { ErrorHandler } from '../../../services/errors/errorHandler'
import { PRODUCT_CAMERA_LABEL_BARCODE } from '../../../ui/business/cameraLabels'
import { useSessionShop } from '../../data/useSessionShop'
import type { ProductCameras } from './ProductInputBar'
import { clearSearch, type ProductSearch } from './useProductSearch'

/** Puts what was found into the cart; false when it can't go there. */
export type AddFoundProduct = (product: SearchProduct, options?: CartAddOptions) => Promise<boolean>

export interface ProductCamerasTarget {
  readonly scene: CartScene
  readonly search: ProductSearch
  readonly onSelect: AddFoundProduct
}

/** Goods that are scanned go straight into the cart; a barcode that several carry is asked about. */
export function useProductCameras({ scene, search, onSelect }: ProductCamerasTarget) {
  const database = useDatabase()
  const shop = useSessionShop()
  const [notice, setNotice] = useState<string>()
  const [groups, setGroups] = useState<readonly BarcodeAmbiguousGroup<BarcodePickerCandidate>[]>([])
  const [isChoosing, setChoosing] = useState(false)

  const addScanned = async (productBusinessId: string): Promise<boolean> => {
    const catalogue = new ProductSearchService(database, shop.tenantId)
    const {
      items: [product],
    } = await catalogue.search(
      { shopId: shop.shopId },
      { productBusinessIds: [productBusinessId], includeSupplierInfo: true },
    )
    if (!product) return false
    if (isListingLocked(scene) && product.status !== 'active') {
      setNotice(`${formatIdentifierCodeForDisplay(product.productCode)} 已下架，不能销售`)
      return false
    }
    return onSelect(product, { fromBarcode: true, quantityDenomination: 'screen' })
  }

  const takeBarcodes = async (identities: readonly string[]): Promise<boolean> => {
    setNotice(undefined)
    const { tenantId } = shop
    const found = await lookupBarcodeScanCandidatesForIdentities(database, tenantId, identities)
    const { autoAddHits, ambiguousGroups } = resolveBarcodeIdentitiesBatch(identities, found)
    let committedCount = 0
    for (const { productBusinessId } of autoAddHits) {
      if (await addScanned(productBusinessId)) committedCount++
    }
    setGroups(await prepareBarcodeDisambiguationPickerGroups(database, shop, ambiguousGroups))
    const outcome = deriveBarcodeScanSessionOutcome({
      hasAmbiguousGroups: ambiguousGroups.length > 0,
      committedCount,
      hadUniqueCatalogHits: autoAddHits.length > 0,
    })
    if (outcome.shouldClearSearch) clearSearch(search)
    if (outcome.kind === 'miss') setNotice(`没有条码为 ${identities.join('、')} 的商品`)
    return outcome.shouldCloseCamera
  }

  const { openHangtagCamera, hangtagCameraSheetProps } = useHangtagCamera({
    onBarcodeCartIdentities: (identities) =>
      takeBarcodes(identities).catch((error) => {
        ErrorHandler.handleWithTitle(error, '扫码失败')
        return true
      }),
  })

  const choose = async (identity: string, productBusinessId: string) => {
    setChoosing(true)
    const isAdded = await addScanned(productBusinessId)
    setChoosing(false)
    if (isAdded) setGroups((open) => open.filter((group) => group.identity !== identity))
  }
  const cameras: ProductCameras = {
    cameraLabel: PRODUCT_CAMERA_LABEL_BARCODE,
    ocrReady: true,
    onCameraPress: () => {
      setNotice(undefined)
      void openHangtagCamera('barcodeCartAdd')
    },
  }
  return {
    cameras,
    sheet: { ...hangtagCameraSheetProps, notice },
    picker: {
      visible: groups.length > 0,
      groups,
      selectInFlight: isChoosing,
      onSelect: choose,
      onDismiss: () => setGroups([]),
    },
  }
}
