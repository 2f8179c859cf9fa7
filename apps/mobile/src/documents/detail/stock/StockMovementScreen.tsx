/*
 * Lists the stock movements of one SKU in one shop under day headings, with the stock on hand in a
 * header above them. A live read supplies the movements, and the same array feeds both the
 * timeline rows and the sum in the header. Rights come in at two points: soldBy and namesSuppliers
 * are passed to the read, while maySeeStock affects only how quantities are displayed.
 */
import { safeAdd } from '@corvane/shared/money'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { formatSensitiveInventory } from '@corvane/shared/records'
import { useMemo, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useVisibleSalesCreator } from '../../../screenData/lists/useVisibleSalesCreator'
import { useLiveRead } from '../../../screenData/useLiveRead'
import { usePermission } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { AppText } from '../../../ui/AppText'
import { EmptyState } from '../../../ui/business/EmptyState'
import { PageContainer } from '../../../ui/containers/PageContainer'
import { FlashListStickyLayout } from '../../../ui/entry/FlashListStickyLayout'
import { FLASH_LIST_BASELINE } from '../../../ui/lists/AppFlashList'
import type { ListHandle } from '../../../ui/lists/listHandle'
import { NoRows } from '../../../ui/lists/NoRows'
import { navigate } from '../../../ui/navigation/navigationRef'
import { useRouteParams } from '../../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../../ui/tokens'
import { readStockMovements } from './readMovements'
import { StockMovementDayHeader, StockMovementRow } from './StockMovementRow'
import { buildStockMovementTimeline, type StockMovementTimelineItem } from './timeline'

/**
 * One shared array keeps its identity between renders, so the timeline isn't rebuilt while there
 * is no data. A literal [] in the component would be new each time and defeat useMemo.
 */
const NONE: readonly StockMovementTimelineItem[] = []

/** Why there is as much of one colour and size in the shop as there is. */
export function StockMovementScreen() {
  const { skuBusinessId, productCode, specText } = useRouteParams('StockMovement')
  const database = useDatabase()
  // The shop comes from the session and not from the route, so after a change of shop the same SKU
  // is read for the new one.
  const { tenantId, shopId } = useAppSession()
  const maySeeStock = usePermission('sensitive.inventory.view')
  const soldBy = useVisibleSalesCreator()
  const namesSuppliers = usePermission('goods.purchase.view_supplier')
  const listRef = useRef<ListHandle>(null)
  // The fields serve both as the query's input and, through Object.values, as the dependencies of
  // the read. A field added here joins both, and the fixed order of the literal keeps each value
  // in its place from render to render.
  const sku = { tenantId, shopId, skuBusinessId, soldBy, namesSuppliers }
  // The values are passed and not the object, because sku is a new object on each render while its
  // values change only with the SKU, the session or the rights.
  const { data, failed, retry } = useLiveRead(
    () => readStockMovements(database, sku),
    ['stock_movements'],
    Object.values(sku),
  )
  const movements = data ?? NONE
  const rows = useMemo(() => buildStockMovementTimeline(movements), [movements])
  // The stock is added up from the movements and not read as a stored figure: +10, -3 and +2 give
  // 9. It depends on the rows the read returns, so limiting or paging that read would change the
  // number.
  const stock = safeAdd(...movements.map(({ movement }) => movement.quantity))
  // Until data arrives the header shows -- and not the sum of an empty list, which could be taken
  // for no stock. maySeeStock goes in as extraData because the list redraws its rows only when
  // data or extraData changes. getItemType lets the list recycle day headings and movements
  // separately. An empty list counts as loading while data is missing, and offers a retry only
  // once the read has failed.
  return (
    <PageContainer>
      <FlashListStickyLayout
        listRef={listRef}
        data={rows}
        keyExtractor={({ id }) => id}
        estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.standard}
        getItemType={({ kind }) => kind}
        extraData={maySeeStock}
        header={
          <View style={styles.header}>
            <View style={styles.words}>
              <AppText role="title" numberOfLines={1} style={styles.code}>
                {formatIdentifierCodeForDisplay(productCode)}
              </AppText>
              <AppText role="label" numberOfLines={1} style={styles.muted}>
                {specText}
              </AppText>
            </View>
            <AppText role="label" style={styles.muted}>
              现有库存
            </AppText>
            <AppText role="title" style={styles.code}>
              {data ? formatSensitiveInventory(stock, maySeeStock) : '--'}
            </AppText>
          </View>
        }
        renderItem={({ item: row }) =>
          row.kind === 'day' ? (
            <StockMovementDayHeader label={row.label} />
          ) : (
            <StockMovementRow
              item={row.item}
              canViewSensitiveInventory={maySeeStock}
              onNavigate={(target) => navigate(...target)}
            />
          )
        }
        ListEmptyComponent={
          <NoRows isLoading={!data} onRetry={failed ? retry : undefined}>
            <EmptyState icon="Warehouse" title="还没有库存变动" />
          </NoRows>
        }
      />
    </PageContainer>
  )
}

/**
 * words takes the width left over, so a long code or specification is cut at one line and the
 * stock figure keeps its room.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingTop: Spacing.md,
    paddingBottom: Spacing.sm,
  },
  words: { flex: 1, minWidth: 0 },
  code: { fontWeight: '600' },
  muted: { color: Colors.text.secondary },
})
