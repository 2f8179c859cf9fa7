export interface Category {
  readonly id: string
  readonly label: string
  /** How much is in it. */
  readonly count?: number | undefined
}

export interface CategoryChoice {
  readonly categories: readonly Category[]
  readonly selectedId: string
  readonly onSelect: (id: string) => void
  /** Begins with an entry for all of them, whose id is empty. */
  readonly showAll?: boolean | undefined
  readonly allCount?: number | undefined
}

export function categoriesWithAll({
  categories,
  showAll = true,
  allCount,
}: Pick<CategoryChoice, 'categories' | 'showAll' | 'allCount'>): readonly Category[] {
  return showAll ? [{ id: '', label: '全部', count: allCount }, ...categories] : categories
}
