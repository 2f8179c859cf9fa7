/** For browser tests: what a day comes to, added up from what people did and by no rule of the application. */

export type Figure =
  | 'sales'
  | 'pieces sold'
  | 'orders'
  | 'profit'
  | 'purchases'
  | 'pieces bought'
  | `${'received' | 'spent'} by ${'wechat' | 'alipay' | 'cash'}`
  | 'customer owes'
  | 'owed to supplier'
  | `${string} ${'here' | 'in branch'}`

/** In cents, or pieces. */
export type Entries = Readonly<Partial<Record<Figure, number>>>

export interface DayBook {
  readonly enter: (...entries: readonly Entries[]) => void
  readonly read: (figure: Figure) => number
  /** As the screens write it. */
  readonly yuan: (...figures: readonly Figure[]) => string
}

export function openDayBook(): DayBook {
  const totals = new Map<string, number>()
  const read = (figure: string) => totals.get(figure) ?? 0
  return {
    enter(...entries) {
      for (const [figure, amount = 0] of entries.flatMap((entry) => Object.entries(entry))) {
        totals.set(figure, read(figure) + amount)
      }
    },
    read,
    yuan: (...figures) => `¥${figures.reduce((sum, figure) => sum + read(figure), 0) / 100}`,
  }
}
