import type { SearchInputSource } from '@corvane/shared/recognition'
import { useState } from 'react'
import { createStore, type StoreApi } from 'zustand/vanilla'
import type { SearchProduct } from '../../../queries/products/searchProduct'

export interface ProductSearchText {
  readonly searchText: string
  readonly inputSource: SearchInputSource
  /** The products that are offered for it. */
  readonly found: readonly SearchProduct[]
  /** Of goods that were photographed. */
  readonly isReadingTag?: boolean
}

/** What is typed to find goods. Only the search draws it: the lines of the document don't, at any letter. */
export type ProductSearch = StoreApi<ProductSearchText>

const NOTHING_TYPED: ProductSearchText = { searchText: '', inputSource: 'keyboard', found: [] }

export function useProductSearch(): ProductSearch {
  const [search] = useState(() => createStore(() => NOTHING_TYPED))
  return search
}

export function clearSearch(search: ProductSearch): void {
  search.setState(NOTHING_TYPED)
}
