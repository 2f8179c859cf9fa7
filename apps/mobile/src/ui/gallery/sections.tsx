/*
 * Lists the gallery's sections in one table, each with a caption and the component that draws it.
 * The table holds components and not elements, so nothing is rendered until a reader of the table
 * does so.
 */
import type { ComponentType } from 'react'
import { AccessSection } from './AccessSection'
import { AmountsSection } from './AmountsSection'
import { ButtonsSection } from './ButtonsSection'
import { ChoicesSection } from './ChoicesSection'
import { DetailSection } from './DetailSection'
import { DialogsSection } from './DialogsSection'
import { DocksSection } from './DocksSection'
import { EntrySection } from './EntrySection'
import { FieldsSection } from './FieldsSection'
import { FormSection } from './FormSection'
import { HeaderSection } from './HeaderSection'
import { LayoutSection } from './LayoutSection'
import { ListsSection } from './ListsSection'
import { PanelsSection } from './PanelsSection'
import { SearchSection } from './SearchSection'
import { StatesSection } from './StatesSection'
import { TokensSection } from './TokensSection'

/**
 * Section takes no props, so an entry must get everything else from context or its own state. The
 * capital letter lets it be used directly as a JSX tag.
 */
export interface GallerySection {
  readonly name: string
  readonly Section: ComponentType
  /** Lists scroll by themselves. */
  readonly ownsScroll?: boolean
}

/**
 * A section with a list that fills the available height needs ownsScroll: inside another vertical
 * scroller a virtualized list has no bounded height and loses its windowing. Leaving the flag out
 * counts as not set.
 */
export const gallerySections: readonly GallerySection[] = [
  { name: '基础', Section: TokensSection },
  { name: '布局', Section: LayoutSection },
  { name: '页眉', Section: HeaderSection },
  { name: '搜索', Section: SearchSection },
  { name: '弹窗', Section: DialogsSection },
  { name: '字段', Section: FieldsSection },
  { name: '选择', Section: ChoicesSection },
  { name: '权限', Section: AccessSection },
  { name: '状态', Section: StatesSection },
  { name: '按钮', Section: ButtonsSection },
  { name: '底栏', Section: DocksSection },
  { name: '详情', Section: DetailSection },
  { name: '面板', Section: PanelsSection },
  { name: '金额', Section: AmountsSection },
  { name: '列表', Section: ListsSection, ownsScroll: true },
  { name: '开单', Section: EntrySection, ownsScroll: true },
  { name: '表单', Section: FormSection, ownsScroll: true },
]
