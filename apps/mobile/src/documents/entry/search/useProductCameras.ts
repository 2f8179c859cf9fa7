/*
 * Turns what the camera sees into cart lines through onSelect. Barcodes go through takeBarcodes:
 * unique hits are added at once, ambiguous ones become groups for the picker. A photographed hang
 * tag tries its recent barcodes first, and falls back to text reading when their outcome asks for
 * it; the code that is read is then searched, offered for choice or reported as unreadable. The
 * search store is shared with the typed search: a code without one certain product is written into
 * its text, and the tag's hint is kept beside it for addFoundFor. The document is read before slow
 * work starts, so that late results still belong to the cart that was open at the scan.
 */
import {
  formatIdentifierCodeForDisplay,
  resolveHangtagCodeOutcome,
} from '@corvane/shared/recognition'
import { useState } from 'react'
import { useStore } from 'zustand'
import type { CartAddOptions } from '../../../cart/adding/request'
import { policyOf } from '../../../cart/policies/policies'
import { isListingLocked, productSearchPolicyOf } from '../../../cart/policies/productSearch'
import type { TagLabels } from '../../../cart/policies/tagSale'
import type { CartScene } from '../../../cart/scenes'
import { readOpenDocument } from '../../../cart/ui/stores/writtenCarts'
import { useDatabase } from '../../../database/DatabaseProvider'
import {
  type BarcodeAmbiguousGroup,
  type BarcodePickerCandidate,
  lookupBarcodeScanCandidatesForIdentities,
  prepareBarcodeDisambiguationPickerGroups,
  resolveBarcodeIdentitiesBatch,
} from '../../../ocr/scan/barcodes'
import type { CameraMode } from '../../../ocr/scan/cameraState'
import { collectUsableScanIdentities } from '../../../ocr/scan/frameCodes'
import type { HangtagCapture } from '../../../ocr/scan/HangtagCameraSheet'
import { ocrDataToTagHint, readHangtag, type TagHint } from '../../../ocr/scan/readHangtag'
import { deriveBarcodeScanSessionOutcome } from '../../../ocr/scan/sessionOutcome'
import { useHangtagCamera } from '../../../ocr/scan/useHangtagCamera'
import { showAlert } from '../../../platform/alert'
import { canRecognizeText } from '../../../platform/textReader'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { attempt } from '../../../services/errors/attempt'
import { ErrorHandler } from '../../../services/errors/errorHandler'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useHangtagCaptureEnabled } from '../../../services/settings/switches'
import { useIsMounted } from '../../../services/tasks/useIsMounted'
import { showToast } from '../../../services/toastStore'
import { PRODUCT_CAMERA_LABEL_BARCODE } from '../../../ui/business/cameraLabels'
import { isOfStyle } from './isOfStyle'
import { LateGoodsError, refuseLateGoods } from './lateGoods'
import type { ProductCameras } from './ProductInputBar'
import { clearSearch, type ProductSearch } from './useProductSearch'

export interface FoundOptions extends CartAddOptions {
  /** That was open when the goods were scanned; otherwise the one that is open now. */
  readonly document?: string | undefined
}

/** Puts what was found into the cart; false when it can't go there. */
export type AddFoundProduct = (product: SearchProduct, found?: FoundOptions) => Promise<boolean>

export interface ProductCamerasTarget {
  readonly scene: CartScene
  readonly search: ProductSearch
  readonly onSelect: AddFoundProduct
}

/**
 * The code is what was put into the search field. It is empty while the user still chooses among
 * several codes, or when none was read; the hint is kept all the same.
 */
interface SearchedTag {
  readonly code: string
  readonly hint: TagHint | undefined
}

/** Goods that are scanned go straight into the cart; a barcode that several carry is asked about. */
export function useProductCameras({ scene, search, onSelect }: ProductCamerasTarget) {
  const database = useDatabase()
  const hasHangtags = useHangtagCaptureEnabled()
  const shop = useSessionShop()
  const [notice, setNotice] = useState<string>()
  const [groups, setGroups] = useState<readonly BarcodeAmbiguousGroup<BarcodePickerCandidate>[]>([])
  const [isChoosing, setChoosing] = useState(false)
  const isReadingTag = useStore(search, (state) => state.isReadingTag)
  const [codes, setCodes] = useState<readonly string[]>([])
  const [tag, setTag] = useState<SearchedTag>()
  const catalogue = new ProductSearchService(database, shop.tenantId)
  const isMounted = useIsMounted()

  // Reads the product afresh by its id, as the scan lookup yields ids and the cart needs the whole
  // product. False means that nothing was added: the product isn't found, is locked by its
  // listing, or was turned down by onSelect.
  const addScanned = async (
    productBusinessId: string,
    found: FoundOptions = {},
  ): Promise<boolean> => {
    const {
      items: [product],
    } = await catalogue.search(
      { shopId: shop.shopId },
      { productBusinessIds: [productBusinessId], includeSupplierInfo: true },
    )
    if (!product) return false
    if (isListingLocked(scene) && product.status !== 'active') {
      const reason = `${formatIdentifierCodeForDisplay(product.productCode)} 已下架，不能销售`
      setNotice(reason)
      // The camera may have closed already.
      showToast(reason)
      return false
    }
    // A hint exists for goods that were recognised by their tag, so its absence marks a barcode.
    // The spread comes after this default and may replace it, while quantityDenomination comes
    // last and can't be replaced.
    const fromBarcode = !found.tagOcrHint
    return onSelect(product, { fromBarcode, ...found, quantityDenomination: 'screen' })
  }

  // Shared by live scanning and the hang tag photo. The outcome tells the first whether to close
  // the camera, and the second whether the text must still be read.
  const takeBarcodes = async (identities: readonly string[], document: string) => {
    setNotice(undefined)
    const { tenantId } = shop
    const found = await lookupBarcodeScanCandidatesForIdentities(database, tenantId, identities)
    const { autoAddHits, ambiguousGroups } = resolveBarcodeIdentitiesBatch(identities, found)
    let committedCount = 0
    // One after another, so each addition is finished before the next begins. With three hits of
    // which one is delisted in a locked scene, committedCount ends at 2.
    for (const { productBusinessId } of autoAddHits) {
      if (await addScanned(productBusinessId, { document })) committedCount++
    }
    // Replaces the groups of the scan before; an empty result hides the picker.
    setGroups(await prepareBarcodeDisambiguationPickerGroups(database, shop, ambiguousGroups))
    const outcome = deriveBarcodeScanSessionOutcome({
      hasAmbiguousGroups: ambiguousGroups.length > 0,
      committedCount,
      hadUniqueCatalogHits: autoAddHits.length > 0,
    })
    if (outcome.shouldClearSearch) clearSearch(search)
    if (outcome.kind === 'miss') setNotice(`没有条码为 ${identities.join('、')} 的商品`)
    return outcome
  }

  /** The one product of that code is added; otherwise the user chooses from what the search finds. */
  const searchTag = async (code: string, hint?: TagHint, document?: string): Promise<void> => {
    const { searchScene, filters } = productSearchPolicyOf(scene)
    const request = { keyword: code, shopId: shop.shopId, searchScene }
    const { items } = await catalogue.search(request, filters)
    // The search may also return goods that merely resemble the code. One exact style among five
    // items is added; two exact styles, or none, leave the choice to the user.
    const [product, ...others] = items.filter(({ productCode }) => isOfStyle(productCode, code))
    if (product && others.length === 0) {
      await addScanned(product.productBusinessId, { tagOcrHint: hint, document })
      return
    }
    // Selling by the tag is offered when the search finds nothing at all. If the user declines or
    // the sale isn't added, the code goes on into the search field.
    if (items.length === 0 && (await sellByTag({ productCode: code, ...hint }))) return
    // With the screen gone nobody would see the search field, so the code is handed to the caller
    // as an error instead of being written there.
    if (!isMounted.current) throw new LateGoodsError(code)
    // The same code goes into the tag and into the search text, since addFoundFor compares the two
    // to decide whether the hint applies.
    setTag({ code, hint })
    search.setState({ searchText: code, inputSource: 'keyboard' })
  }

  /** Goods that nobody has entered can be sold all the same; false when they are to be looked for instead. */
  const sellByTag = async (tagSale: TagLabels): Promise<boolean> => {
    if (!policyOf(scene).addNonSearchLine) return false
    const unnamedStock = await catalogue.findInventorySaleProduct(shop.shopId)
    if (!unnamedStock) return false
    const sell = { text: '按吊牌销售' }
    const answer = await showAlert({
      title: `没有款号为 ${tagSale.productCode} 的商品`,
      message: '可以不新建商品，直接按吊牌上的款号、颜色和尺码销售。',
      buttons: [{ text: '查找或新建', style: 'cancel' }, sell],
    })
    // The alert answers with the button itself, so it is compared by identity; a copy of sell
    // would not match.
    return answer === sell && onSelect(unnamedStock, { tagSale })
  }

  const takeHangtag = async ({ photoUri, recentCodes }: HangtagCapture): Promise<void> => {
    // Taken before the barcodes and the text are read, because the user may open another document
    // meanwhile.
    const document = await readOpenDocument(scene)
    const identities = collectUsableScanIdentities(recentCodes)
    const { shouldOcrFallback } = await takeBarcodes(identities, document)
    if (!shouldOcrFallback) return
    showToast('正在识别吊牌…')
    const read = await readHangtag(photoUri)
    const outcome = resolveHangtagCodeOutcome(read)
    // Checked after the slow reading and before anything is added or shown. The code is passed
    // along when exactly one was recognised.
    await refuseLateGoods(scene, document, outcome.kind === 'single' ? outcome.code : undefined)
    const hint = ocrDataToTagHint(read)
    if (outcome.kind === 'single') return searchTag(outcome.code, hint, document)
    if (outcome.kind === 'multiple' && !isMounted.current) throw new LateGoodsError()
    // The hint has to be kept before the code picker opens, as the picker passes it to searchTag
    // once a code is chosen.
    setTag({ code: '', hint })
    if (outcome.kind === 'multiple') return setCodes(outcome.candidates)
    void showAlert({ title: '未识别到款号', message: '请确保吊牌上有清晰的款号信息' })
  }

  const { openHangtagCamera, hangtagCameraSheetProps } = useHangtagCamera({
    // The result decides whether the camera closes. After an error it does close, with the error
    // reported under the scan title.
    onBarcodeCartIdentities: async (identities) => {
      try {
        return (await takeBarcodes(identities, await readOpenDocument(scene))).shouldCloseCamera
      } catch (error) {
        ErrorHandler.handleWithTitle(error, '扫码失败')
        return true
      }
    },
    onCaptured: async (capture) => {
      // This flag turns hangtagReady off, so a second tag can't be started meanwhile. It outlives
      // clearSearch, because setState merges and the cleared state doesn't mention it.
      search.setState({ isReadingTag: true })
      await attempt('吊牌没有加入', () => takeHangtag(capture))
      search.setState({ isReadingTag: false })
    },
  })

  // A group leaves the picker once its product is really added; after a refusal it stays for
  // another choice. With groups for codes A and B, adding for A leaves B open.
  const choose = async (identity: string, productBusinessId: string) => {
    setChoosing(true)
    await attempt('添加商品失败', async () => {
      const isAdded = await addScanned(productBusinessId)
      if (isAdded) setGroups((open) => open.filter((group) => group.identity !== identity))
    })
    setChoosing(false)
  }
  // Clears the notice of the last session, which the sheet would otherwise show again.
  const open = (mode: CameraMode) => {
    setNotice(undefined)
    void openHangtagCamera(mode)
  }
  const cameras: ProductCameras = {
    cameraLabel: PRODUCT_CAMERA_LABEL_BARCODE,
    ocrReady: true,
    onCameraPress: () => open('barcodeCartAdd'),
    ...(hasHangtags && {
      onHangtagPress: () => open('hangtagParallel'),
      hangtagReady: canRecognizeText && !isReadingTag,
    }),
  }
  /** With the colour and size of the tag, while its code is what is searched for. */
  const addFoundFor = (searchText: string, product: SearchProduct, document?: string) => {
    // The hint counts while the text is still exactly the tag's code. If the tag said 8812 and the
    // user edits it to 8813, the colour and size of the tag are dropped.
    const tagOcrHint = tag?.code === searchText ? tag.hint : undefined
    return onSelect(product, { tagOcrHint, document })
  }
  return {
    cameras,
    addFoundFor,
    codePicker: {
      visible: codes.length > 0,
      candidates: codes,
      // Visibility follows from the list, so emptying it is what closes the picker. onSelect does
      // the same before it searches.
      onCancel: () => setCodes([]),
      onSelect: (code: string) => {
        setCodes([])
        void attempt('搜索商品失败', () => searchTag(code, tag?.hint))
      },
    },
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
