import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { ActionButton } from '../../ui/business/ActionButton'
import { dockFooterStyles } from '../../ui/business/dockFooterStyles'
import { useIsSplitPane } from '../../ui/density/ContentDensityProvider'
import { contentColumn } from '../../ui/layout/contentColumn'
import { Colors, Spacing } from '../../ui/tokens'

export interface BatchActionBarProps {
  readonly selectedCount: number
  readonly canDisableProduct: boolean
  readonly canDeleteProduct: boolean
  readonly onActivate: () => void
  readonly onDeactivate: () => void
  readonly onDelete: () => void
}

/** Changes all chosen products at once. */
export function BatchActionBar({
  selectedCount,
  canDisableProduct,
  canDeleteProduct,
  onActivate,
  onDeactivate,
  onDelete,
}: BatchActionBarProps) {
  const { bottom } = useSafeAreaInsets()
  const paddingBottom = useIsSplitPane() ? Spacing.md : Math.max(bottom, Spacing.md)
  const button = {
    variant: 'secondary',
    size: 'small',
    disabled: selectedCount === 0,
    style: styles.button,
  } as const
  return (
    <View style={[dockFooterStyles.dockSurface, styles.bar, { paddingBottom }]}>
      <View style={[contentColumn, styles.row]}>
        {canDisableProduct && (
          <>
            <ActionButton {...button} onPress={onActivate}>
              批量上架
            </ActionButton>
            <ActionButton {...button} onPress={onDeactivate}>
              批量下架
            </ActionButton>
          </>
        )}
        {canDeleteProduct && (
          <ActionButton
            {...button}
            onPress={onDelete}
            {...(selectedCount > 0 && {
              style: [styles.button, styles.danger],
              textStyle: styles.dangerText,
            })}
          >
            批量删除
          </ActionButton>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { paddingTop: Spacing.md },
  row: { flexDirection: 'row', gap: 6, paddingHorizontal: Spacing.lg },
  button: { flex: 1, paddingHorizontal: Spacing.xs },
  danger: { borderColor: Colors.danger },
  dangerText: { color: Colors.danger },
})
