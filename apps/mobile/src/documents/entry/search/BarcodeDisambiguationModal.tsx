import { ScrollView, StyleSheet, View } from 'react-native'
import type { BarcodeAmbiguousGroup } from '../../../ocr/scan/barcodes'
import { usePermission } from '../../../services/rights/rights'
import { AppText } from '../../../ui/AppText'
import { BarcodeDisambiguationItem } from '../../../ui/BarcodeDisambiguationItem'
import type { BarcodeDisambiguationCandidate } from '../../../ui/barcodeCandidate'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { DialogButton } from '../../../ui/dialogs/DialogButton'
import { KeyboardSafeDialog } from '../../../ui/dialogs/KeyboardSafeDialog'
import { Colors, Spacing } from '../../../ui/tokens'

export interface BarcodeDisambiguationModalProps {
  readonly visible: boolean
  readonly groups?: readonly BarcodeAmbiguousGroup<BarcodeDisambiguationCandidate>[] | undefined
  /** The chosen product is being added: nothing may change until then. */
  readonly selectInFlight?: boolean | undefined
  readonly onSelect: (identity: string, productBusinessId: string) => void
  readonly onDismiss: () => void
}

const MOST_IN_SIGHT = 5

/** Asks which product a scanned barcode stands for. */
export function BarcodeDisambiguationModal({
  visible,
  groups = [],
  selectInFlight = false,
  onSelect,
  onDismiss,
}: BarcodeDisambiguationModalProps) {
  const maySeeStock = usePermission('sensitive.inventory.view')
  const maxHeight = useChromeSize(280)
  const paddingVertical = useChromeSize(12)
  const paddingHorizontal = useChromeSize(16)
  const count = groups.reduce((sum, { candidates }) => sum + candidates.length, 0)
  const dismiss = () => {
    if (!selectInFlight) onDismiss()
  }
  return (
    <KeyboardSafeDialog
      visible={visible}
      title={groups.length > 1 ? '以下条码对应多个商品，请分别选择' : '该条码对应多个商品，请选择'}
      onDismiss={dismiss}
      actions={
        <DialogButton
          rank="cancel"
          label="跳过"
          isDisabled={selectInFlight}
          onPress={dismiss}
          style={styles.skip}
        />
      }
    >
      <ScrollView showsVerticalScrollIndicator={count > MOST_IN_SIGHT} style={{ maxHeight }}>
        {groups.map(({ identity, candidates }) => (
          <View key={identity} style={styles.group}>
            <AppText role="meta" style={styles.identity}>{`条码：${identity}`}</AppText>
            {candidates.map((candidate) => (
              <BarcodeDisambiguationItem
                key={candidate.productBusinessId}
                candidate={candidate}
                identity={identity}
                canViewSensitiveInventory={maySeeStock}
                selectInFlight={selectInFlight}
                onSelect={onSelect}
                itemContainerStyle={{ paddingVertical, paddingHorizontal }}
              />
            ))}
          </View>
        ))}
      </ScrollView>
    </KeyboardSafeDialog>
  )
}

const styles = StyleSheet.create({
  group: { gap: Spacing.sm, marginBottom: Spacing.md },
  identity: { color: Colors.text.secondary },
  skip: { flex: 1 },
})
