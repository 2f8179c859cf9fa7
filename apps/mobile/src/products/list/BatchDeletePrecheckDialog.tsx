import { countedQuantityGloss } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { ScrollView, StyleSheet, View } from 'react-native'
import { type BlockedProduct, formatShopBalance } from '../../bookkeeping/product/deletion'
import { useReadPackDisplayMap } from '../../screenData/products/useReadPackDisplayMap'
import { useSessionShop } from '../../services/session/useSessionShop'
import { AppText } from '../../ui/AppText'
import { DialogButton } from '../../ui/dialogs/DialogButton'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { Colors, Spacing } from '../../ui/tokens'

export interface BatchDeletePrecheckDialogProps {
  readonly visible: boolean
  readonly blocked: readonly BlockedProduct[]
  readonly onCancel: () => void
  readonly onZeroAndDelete: () => void
  /** The deletion is under way. */
  readonly confirming?: boolean | undefined
}

/** Lists the stock that products still have, and offers to book it out and delete them. */
export function BatchDeletePrecheckDialog({
  visible,
  blocked,
  onCancel,
  onZeroAndDelete,
  confirming = false,
}: BatchDeletePrecheckDialogProps) {
  const { tenantId } = useSessionShop()
  const packs = useReadPackDisplayMap(
    blocked.map(({ productBusinessId }) => productBusinessId),
    tenantId,
  )
  return (
    <KeyboardSafeDialog
      visible={visible}
      title={`${blocked.length} 个商品还有库存`}
      onDismiss={onCancel}
      actions={
        <View style={styles.actions}>
          <DialogButton
            rank="cancel"
            label="取消"
            isDisabled={confirming}
            onPress={onCancel}
            style={styles.action}
          />
          <DialogButton
            rank="main"
            isDestructive
            label={confirming ? '处理中…' : '清零并删除'}
            isDisabled={confirming || blocked.length === 0}
            onPress={onZeroAndDelete}
            style={styles.action}
          />
        </View>
      }
    >
      <AppText role="body" style={styles.offer}>
        确认后将按店盘点清零，再删除这些商品。
      </AppText>
      <ScrollView style={styles.list}>
        {blocked.map(({ productBusinessId, productCode, nonZeroShops }) => (
          <View key={productBusinessId} style={styles.product}>
            <AppText role="body" style={styles.code}>
              {formatIdentifierCodeForDisplay(productCode)}
            </AppText>
            {nonZeroShops.map((shop) => {
              const pieces = Math.abs(shop.balance)
              const gloss = countedQuantityGloss(pieces, packs.get(productBusinessId))
              return (
                <View key={shop.shopId}>
                  <AppText
                    role="label"
                    style={styles.shop}
                  >{`· ${formatShopBalance(shop)}`}</AppText>
                  {gloss && (
                    <AppText role="meta" style={styles.gloss}>
                      {gloss}
                    </AppText>
                  )}
                </View>
              )
            })}
          </View>
        ))}
      </ScrollView>
    </KeyboardSafeDialog>
  )
}

const styles = StyleSheet.create({
  actions: { flex: 1, flexDirection: 'row', gap: Spacing.sm },
  action: { flex: 1 },
  offer: { marginBottom: Spacing.md, color: Colors.text.secondary },
  list: { maxHeight: 280 },
  product: { marginBottom: Spacing.md },
  code: { fontWeight: '700' },
  shop: { color: Colors.text.secondary },
  gloss: { marginLeft: Spacing.md, color: Colors.text.tertiary },
})
