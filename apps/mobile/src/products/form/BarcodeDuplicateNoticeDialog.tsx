import { ScrollView, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { ProductThumbnail } from '../../ui/ProductThumbnail'
import { Colors, Spacing } from '../../ui/tokens'
import type { BarcodeDuplicateNotice } from './notices'

/** Names the products that have the barcode already. It is no refusal: some suppliers print one for a whole range. */
export function BarcodeDuplicateNoticeDialog({
  notice,
  onAcknowledge,
}: {
  readonly notice: BarcodeDuplicateNotice
  readonly onAcknowledge: () => void
}) {
  const maxHeight = useChromeSize(280)
  if (notice.kind !== 'shown') return null
  const { barcode, matches } = notice
  return (
    <KeyboardSafeDialog
      visible
      ignoresBackdrop
      title="该条码已被以下商品使用"
      onDismiss={onAcknowledge}
      actions={
        <ActionButton size="medium" onPress={onAcknowledge}>
          我知道了
        </ActionButton>
      }
    >
      <AppText role="body" style={styles.barcode}>{`条码：${barcode}`}</AppText>
      <ScrollView
        style={{ maxHeight }}
        showsVerticalScrollIndicator={matches.length > MOST_IN_SIGHT}
      >
        {matches.map(({ productBusinessId, code, imageMediaRef, source }) => (
          <View key={productBusinessId ?? code} style={styles.row}>
            <ProductThumbnail disabled size={40} imageMediaRef={imageMediaRef} />
            <AppText role="body" numberOfLines={2} style={styles.code}>
              {source === 'cart' ? `${code}（本单新品）` : code}
            </AppText>
          </View>
        ))}
      </ScrollView>
    </KeyboardSafeDialog>
  )
}

const MOST_IN_SIGHT = 5

const styles = StyleSheet.create({
  barcode: { color: Colors.text.secondary },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md, paddingVertical: 12 },
  code: { flex: 1 },
})
