/*
 * Searches the stock for a product while the user types and hands the tapped one to the caller.
 * The typed text passes through useKeywordInForce before it reaches the search, whose results are
 * listed by code. The dialog neither binds anything nor closes itself: the caller does both in
 * onPick and onDismiss.
 */
import { nameProductCode } from '@corvane/shared/recognition'
import { useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { defer } from 'rxjs'
import { useObservable } from '../../queries/useObservable'
import { useKeywordInForce } from '../../screenData/lists/useKeywordInForce'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { DialogButton } from '../../ui/dialogs/DialogButton'
import { DialogField } from '../../ui/dialogs/fields'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { Colors } from '../../ui/tokens'
import type { OcrCandidate } from './matching'

interface PickProductDialogProps {
  /** Where the search begins. */
  readonly initialKeyword: string
  /**
   * May reject; the dialog then shows the same text as for a search without results.
   */
  readonly search: (keyword: string) => Promise<readonly OcrCandidate[]>
  readonly onPick: (product: OcrCandidate) => void
  readonly onDismiss: () => void
}

const PAUSE_MS = 200

/** Finds the product that a row of the slip means. */
export function PickProductDialog({
  initialKeyword,
  search,
  onPick,
  onDismiss,
}: PickProductDialogProps) {
  // The initial keyword is only the starting value, so a later change of the prop doesn't
  // overwrite what was typed.
  const [keyword, setKeyword] = useState(initialKeyword)
  const wanted = useKeywordInForce(keyword, PAUSE_MS)
  // With defer the search starts on subscription and not when the observable is built. The only
  // dependency is the keyword in force, not each keystroke.
  const { value: found, error } = useObservable<readonly OcrCandidate[] | undefined>(
    () => defer(() => search(wanted)),
    [wanted],
    undefined,
  )
  // Undefined means that there is no answer yet, and neither products nor the empty text are
  // shown. An empty list stands for no hits or a failure.
  const products = error === undefined ? found : []
  return (
    <KeyboardSafeDialog
      visible
      title="从库存选同款"
      onDismiss={onDismiss}
      actions={
        <DialogButton rank="cancel" label="取消" onPress={onDismiss} style={styles.cancel} />
      }
    >
      <DialogField label="款号或名称" value={keyword} onChangeText={setKeyword} />
      <ScrollView keyboardShouldPersistTaps="handled" style={styles.list}>
        {products?.length === 0 && (
          <AppText role="body" style={styles.none}>
            没有找到商品
          </AppText>
        )}
        {products?.map((product) => (
          <PlatformPressable
            key={product.productBusinessId}
            onPress={() => onPick(product)}
            style={styles.row}
          >
            <AppText role="body" numberOfLines={1}>
              {nameProductCode(product.productCode)}
            </AppText>
          </PlatformPressable>
        ))}
      </ScrollView>
    </KeyboardSafeDialog>
  )
}

const styles = StyleSheet.create({
  list: { maxHeight: 280 },
  row: {
    minHeight: 48,
    justifyContent: 'center',
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
  none: { color: Colors.text.secondary, textAlign: 'center', paddingVertical: 24 },
  cancel: { flex: 1 },
})
