export interface Category {
  readonly id: string
  readonly label: string
}

export interface CategoryChoice {
  readonly categories: readonly Category[]
  readonly selectedId: string
  readonly onSelect: (id: string) => void
  /** Begins with an entry for all of them, whose id is empty. */
  readonly showAll?: boolean | undefined
}

const ALL: Category = { id: '', label: '全部' }

export function categoriesWithAll({
  categories,
  showAll = true,
}: Pick<CategoryChoice, 'categories' | 'showAll'>): readonly Category[] {
  return showAll ? [ALL, ...categories] : categories
}
