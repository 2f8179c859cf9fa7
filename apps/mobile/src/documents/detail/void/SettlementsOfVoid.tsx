/*
 * Tells whoever voids a document which later settlements are tied to it, and that these stay in
 * force. The rows are the same as for a sale's receipts, but here each is marked as kept, and a
 * closing note says that the money has to be returned by a void of its own.
 */
import { DOCUMENT_NAMES } from '@corvane/shared/ledger'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { Colors, Spacing } from '../../../ui/tokens'
import { FINANCIAL_TABLES } from '../kinds/financialAmount'
import { formatYen } from '../page/metrics'
import { LinkedMoney } from './LinkedReceiptsOfVoid'
import type { LaterSettlements } from './useLaterSettlements'

/** In the dialog that voids a document: where the money is that has settled it. */
export function SettlementsOfVoid({
  settlements: { kind, items, failed },
  canViewAmounts = true,
}: {
  readonly settlements: LaterSettlements
  readonly canViewAmounts?: boolean
}) {
  // Leads from the kind to its table and on to the document's name, so the same sentences serve
  // each kind.
  const name = DOCUMENT_NAMES[FINANCIAL_TABLES[kind]]
  if (failed) {
    return <AppText role="body">{`关联的${name}未能读取，作废后请到单据里核对。`}</AppText>
  }
  // Comes after the failure, so that an unread list can't pass for a document without settlements.
  if (items.length === 0) return null
  return (
    <View style={styles.section}>
      <AppText role="body" style={styles.title}>
        {`此单有以下关联${name}，${name}将保留。`}
      </AppText>
      {items.map(({ sourceBillNo, amount }) => (
        <LinkedMoney
          key={sourceBillNo}
          billNo={sourceBillNo}
          amountText={formatYen(amount, canViewAmounts)}
          isVoided={false}
        />
      ))}
      <AppText role="label" style={styles.note}>
        {`钱仍记在对方账上。如需退回，请单独作废${name}。`}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: Spacing.sm },
  title: { fontWeight: '600' },
  note: { color: Colors.text.secondary },
})
