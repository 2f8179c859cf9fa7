import type { SearchInputSource } from '@corvane/shared/recognition'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import {
  productSearchPolicyOf,
  resolvePreferredSupplierIdForScene,
} from '../../../cart/policies/productSearch'
import { useInlineEditContext } from '../../../cart/ui/edit/InlineEditContext'
import { HangtagCameraSheet } from '../../../ocr/scan/HangtagCameraSheet'
import {
  CATALOGUE_KEYWORD_DEBOUNCE_MS,
  useKeywordInForce,
} from '../../../screenData/lists/useKeywordInForce'
import { useProducts } from '../../../screenData/products/useProducts'
import type { FooterFocusProps } from '../../../ui/business/DocumentFooterField'
import { useHasSideColumn } from '../../../ui/entry/useHasSideColumn'
import { useIsScreenFocused } from '../../../ui/lists/keyboardBump/useIsScreenFocused'
import { BarcodeDisambiguationModal } from './BarcodeDisambiguationModal'
import { CodePickerDialog } from './CodePickerDialog'
import { ProductInputBar } from './ProductInputBar'
import { ProductSearchDropdown, type ProductSearchDropdownProps } from './ProductSearchDropdown'
import { type AddFoundProduct, useProductCameras } from './useProductCameras'
import type { ProductSearch } from './useProductSearch'
import { useTypedCodes } from './useTypedCodes'

export interface ProductSearchSectionProps
  extends Pick<ProductSearchDropdownProps, 'scene' | 'onAddNewProduct' | 'addNewProductBlocked'> {
  readonly search: ProductSearch
  readonly onSelect: AddFoundProduct
  readonly supplierId?: string | undefined
  readonly onSelectPress: () => void
  readonly disabled?: boolean | undefined
  readonly focusProps?: FooterFocusProps | undefined
}

/** The search bar of a document, with what it has found above it, or below it in a side column. */
export function ProductSearchSection({
  search,
  onSelectPress,
  disabled,
  focusProps,
  onAddNewProduct,
  ...goods
}: ProductSearchSectionProps) {
  const searchText = useStore(search, (typed) => typed.searchText)
  const inputSource = useStore(search, (typed) => typed.inputSource)
  const { runWithFinalizedEdits } = useInlineEditContext()
  const { scene } = goods
  // What is scanned is one more than the quantity that still stands in its field.
  const onSelect = runWithFinalizedEdits(goods.onSelect)
  const { cameras, sheet, picker, codePicker, addFoundFor } = useProductCameras({
    scene,
    search,
    onSelect,
  })
  const takesStrayCodes = useIsScreenFocused() && !disabled
  const addOnlyHit = useTypedCodes({ scene, search, addFoundFor, takesStrayCodes })
  // Who comes back with the new product looks for another one.
  const addNewProduct = (productCode: string) => {
    if (!goods.addNewProductBlocked) search.setState({ searchText: '' })
    onAddNewProduct?.(productCode)
  }
  const keyword = useKeywordInForce(searchText.trim(), CATALOGUE_KEYWORD_DEBOUNCE_MS)
  return (
    // Drawn from below, so that a keyboard goes from the field to what it has found.
    <View style={useHasSideColumn() ? styles.column : styles.section}>
      <ProductInputBar
        {...cameras}
        {...focusProps}
        variant="flat"
        searchText={searchText}
        onSearchTextChange={(text) => search.setState({ searchText: text })}
        onInputSourceChange={(source) => search.setState({ inputSource: source })}
        onSubmitEditing={() => void addOnlyHit(keyword === searchText.trim())}
        onSelectPress={onSelectPress}
        disabled={disabled}
      />
      {keyword !== '' && (
        <FoundProducts
          {...goods}
          onSelect={(product) => addFoundFor(search.getState().searchText, product)}
          onAddNewProduct={onAddNewProduct && addNewProduct}
          keyword={keyword}
          inputSource={inputSource}
          search={search}
        />
      )}
      <HangtagCameraSheet {...sheet} />
      <BarcodeDisambiguationModal {...picker} />
      <CodePickerDialog {...codePicker} />
    </View>
  )
}

function FoundProducts({
  scene,
  supplierId,
  keyword,
  inputSource,
  search,
  ...dropdown
}: Pick<
  ProductSearchSectionProps,
  'search' | 'scene' | 'supplierId' | 'onSelect' | 'onAddNewProduct' | 'addNewProductBlocked'
> & { readonly keyword: string; readonly inputSource: SearchInputSource }) {
  const preferredSupplierId = resolvePreferredSupplierIdForScene(scene, supplierId)
  const { products, loading, loadMore } = useProducts({
    ...productSearchPolicyOf(scene),
    keyword,
    inputSource,
    preferredSupplierId,
    limit: PAGE_SIZE,
  })
  useEffect(() => {
    search.setState({ found: products })
    return () => search.setState({ found: [] })
  }, [search, products])
  return (
    <ProductSearchDropdown
      {...dropdown}
      results={products}
      loading={loading}
      scene={scene}
      preferredSupplierId={preferredSupplierId}
      searchKeyword={keyword}
      onLoadMore={loadMore}
    />
  )
}

const PAGE_SIZE = 12

const styles = StyleSheet.create({
  section: { flexDirection: 'column-reverse' },
  column: { flex: 1 },
})
