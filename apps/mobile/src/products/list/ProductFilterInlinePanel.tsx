import { StyleSheet } from 'react-native'
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated'
import type { ProductStatusCounts } from '../../queries/stock/facetCube'
import { PillChips } from '../../ui/choices/PillChips'
import { FilterSection } from '../../ui/filters/FilterSection'
import { AppSwitch } from '../../ui/inputs/AppSwitch'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import {
  formatStatusChipLabel,
  normalizeStatus,
  type ProductListFilters,
  type ProductStatusChoice,
} from './filters'

export interface ProductFilterInlinePanelProps extends ProductListFilters {
  readonly visible: boolean
  readonly onHideZeroStockChange: (hideZeroStock: boolean) => void
  readonly onProductStatusChange: (status: ProductStatusChoice | undefined) => void
  readonly showInventoryFilter?: boolean | undefined
  readonly showProductStatusFilter?: boolean | undefined
  readonly statusCounts?: ProductStatusCounts | undefined
}

export function ProductFilterInlinePanel({
  visible,
  hideZeroStock,
  productStatus = undefined,
  onHideZeroStockChange,
  onProductStatusChange,
  showInventoryFilter = true,
  showProductStatusFilter = true,
  statusCounts,
}: ProductFilterInlinePanelProps) {
  if (!visible) return null
  return (
    <Animated.View
      entering={FadeIn.duration(150)}
      exiting={FadeOut.duration(120)}
      style={styles.panel}
    >
      {showInventoryFilter && (
        <FilterSection row label="隐藏零库存">
          <AppSwitch
            label="隐藏零库存"
            value={hideZeroStock}
            onValueChange={onHideZeroStockChange}
          />
        </FilterSection>
      )}
      {showProductStatusFilter && (
        <FilterSection label="商品状态">
          <PillChips
            compact={statusCounts !== undefined}
            value={productStatus ?? ''}
            onChange={(status) => onProductStatusChange(normalizeStatus(status))}
            options={[
              { value: '', label: formatStatusChipLabel('全部', statusCounts?.total) },
              { value: 'active', label: formatStatusChipLabel('上架中', statusCounts?.active) },
              { value: 'inactive', label: formatStatusChipLabel('已下架', statusCounts?.inactive) },
            ]}
          />
        </FilterSection>
      )}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  panel: {
    marginTop: Spacing.xs,
    paddingTop: Spacing.lg,
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.background.primary,
  },
})
