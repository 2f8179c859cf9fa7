import { formatCurrencyCompact } from '@corvane/shared/money'
import { formatSensitiveInventory, HIDDEN_AMOUNT } from '@corvane/shared/records'
import { useDatabase } from '../../database/DatabaseProvider'
import { readSalesOverview } from '../../queries/reports/salesOverview'
import { queryShopTotalStock } from '../../queries/stock/totalStock'
import { useLiveRead } from '../../screenData/useLiveRead'
import { usePermission } from '../../services/rights/rights'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useSyncStore } from '../../services/sync/requests/syncStore'
import { useDateRange } from '../../ui/calendar/useToday'

/** Today's sales and the stock of the current shop, as the user may read them. */
export function useHomeFigures() {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const today = useDateRange('today')
  const seesSales = usePermission('reports.sales.view')
  const seesStock = usePermission('sensitive.inventory.view')
  // While documents are still to come, what has arrived would pass for the whole day, and reading it holds them up.
  const isPulled = useSyncStore((sync) => sync.hasEverSynced && !sync.isPullUnfinished)

  const sales = useLiveRead(
    async () => {
      if (!seesSales || !isPulled) return undefined
      return readSalesOverview(database, { tenantId, shopId, ...today })
    },
    SALES_TABLES,
    [tenantId, shopId, today, seesSales, isPulled],
  )
  const stock = useLiveRead(
    async () =>
      seesStock && isPulled ? queryShopTotalStock(database, tenantId, shopId) : undefined,
    STOCK_TABLES,
    [tenantId, shopId, seesStock, isPulled],
  )

  const amount = sales.data && formatCurrencyCompact(sales.data.salesAmount, { grouping: true })
  const quantity = sales.data?.totalQuantity.toLocaleString()
  return {
    salesAmount: seesSales ? (amount ?? UNKNOWN) : HIDDEN_AMOUNT,
    salesQuantity: formatSensitiveInventory(quantity ?? UNKNOWN, seesSales),
    stockValue: formatSensitiveInventory(stock.data?.toLocaleString() ?? UNKNOWN, seesStock),
    stock,
  }
}

/** A figure that isn't read yet is not 0. */
const UNKNOWN = '--'

const SALES_TABLES = [
  'sales_orders',
  'sales_order_details',
  'sales_exchanges',
  'sales_exchange_out_details',
  'sales_exchange_return_details',
] as const
const STOCK_TABLES = ['product_inventory_balances', 'stock_movements'] as const
