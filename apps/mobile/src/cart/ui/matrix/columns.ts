/** The columns of a table of sizes, by what it stands in. */

import {
  formatFormPriceColumnLabel,
  formatFormQuantityColumnLabel,
  type SpecMode,
} from '@corvane/shared/catalog'
import { ownValue } from '@corvane/shared/sync'
import type { MatrixHost } from './policy'

export interface MatrixColumn {
  readonly key: 'cost' | 'retail' | 'quantity' | 'inventory' | 'book' | 'diff'
  readonly label: string
  readonly editable: boolean
  /** What is typed into its heading goes to all sizes. */
  readonly headerFill: boolean
  readonly control: 'money' | 'qtyInput' | 'qtyStepper' | 'readonly'
}

export interface MatrixColumnContext {
  readonly host: MatrixHost
  readonly specMode: SpecMode
  readonly canViewCost?: boolean | undefined
  readonly canEditCost?: boolean | undefined
  readonly canEditRetail?: boolean | undefined
  /** The unit in which the line is shown. */
  readonly viewUnitSuffix?: string | null | undefined
}

/**
 * What a column takes in is set apart from what it merely shows. Inputs leave the control open, as
 * prices, steppers and plain fields differ in it.
 */
const input = { editable: true, headerFill: true } as const
const figure = { editable: false, headerFill: false, control: 'readonly' } as const

const COST: MatrixColumn = { key: 'cost', label: '进价', ...input, control: 'money' }
const RETAIL: MatrixColumn = { key: 'retail', label: '售价', ...input, control: 'money' }
/**
 * This column, the cart's quantity and the counted quantity share one key, so they get the same
 * unit format and width role. They differ in heading and control.
 */
const OPENING: MatrixColumn = { key: 'quantity', label: '期初库存', ...input, control: 'qtyInput' }
const QUANTITY: MatrixColumn = { key: 'quantity', label: '数量', ...input, control: 'qtyStepper' }
const COUNTED: MatrixColumn = { key: 'quantity', label: '实际数量', ...input, control: 'qtyInput' }
const STOCK: MatrixColumn = { key: 'inventory', label: '库存', ...figure }
const BOOK: MatrixColumn = { key: 'book', label: '账面', ...figure }
const DIFFERENCE: MatrixColumn = { key: 'diff', label: '差异', ...figure }

/**
 * The order in each list is the order on screen, since later steps filter and map without sorting.
 * The Record type demands an entry for every host.
 */
const COLUMNS: Readonly<Record<MatrixHost, readonly MatrixColumn[]>> = {
  'catalog-create': [COST, RETAIL, OPENING],
  'purchase-product-editor': [COST, RETAIL],
  'purchase-line-draft': [COST, RETAIL, QUANTITY],
  'purchase-bound': [COST, QUANTITY],
  sales: [RETAIL, QUANTITY],
  'archive-edit': [COST, RETAIL, STOCK],
  inventoryCheck: [BOOK, COUNTED, DIFFERENCE],
}

/** None for goods that aren't kept by colour and size. */
export function matrixColumnsForContext({
  host,
  specMode,
  canViewCost = true,
  canEditCost = true,
  canEditRetail = true,
  viewUnitSuffix,
}: MatrixColumnContext): readonly MatrixColumn[] {
  const columns = specMode === 'multi' ? (ownValue(COLUMNS, host) ?? []) : []
  // A count leaves before rights and units are applied, so its headings stay bare even when the
  // line is shown in packs.
  if (host === 'inventoryCheck') return columns
  const isLocked = { cost: !canEditCost, retail: !canEditRetail }
  // A cost that may not be seen loses its column; one that may be seen but not edited keeps it,
  // locked.
  return columns
    .filter(({ key }) => key !== 'cost' || canViewCost)
    .map((column) => {
      const { key } = column
      const label = withUnit(column, viewUnitSuffix)
      const locked = (key === 'cost' || key === 'retail') && isLocked[key]
      // Locking also turns off the fill from the heading, which would otherwise change prices the
      // cells refuse. The control stays "money", so filters on it still find the column.
      return { ...column, label, ...(locked && { editable: false, headerFill: false }) }
    })
}

/**
 * With the unit 盒 a quantity reads 数量（盒） and a price 进价（/盒）. Stock keeps its plain heading.
 */
function withUnit({ key, label }: MatrixColumn, unit: string | null | undefined): string {
  if (key === 'quantity') return formatFormQuantityColumnLabel(label, unit)
  return key === 'inventory' ? label : formatFormPriceColumnLabel(label, unit)
}
