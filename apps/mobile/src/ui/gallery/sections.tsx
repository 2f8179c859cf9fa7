import type { ComponentType } from 'react'
import { TokensSection } from './TokensSection'

export interface GallerySection {
  readonly name: string
  readonly Section: ComponentType
  /** Lists scroll by themselves. */
  readonly ownsScroll?: boolean
}

export const gallerySections: readonly GallerySection[] = [{ name: '基础', Section: TokensSection }]
