/*
 * Shows two amount inputs for one opening balance, the debt side and the prepayment side, with
 * labels picked by partner type. It keeps no state: texts come in as typed and edits go out
 * through the two callbacks. One error serves both inputs, so a contradiction between them marks
 * both and its message takes the place of the hint below.
 */
import { OPENING_BALANCE_LABELS, type PartnerType } from '@corvane/shared/ledger'
import { PRICE_DECIMAL } from '@corvane/shared/recognition'
import { StyleSheet, View } from 'react-native'
import { DetailCard } from '../../ui/detail/DetailCard'
import { FormTextField } from '../../ui/dialogs/fields'
import { FieldNote } from '../../ui/inputs/FieldNote'
import { Spacing } from '../../ui/tokens'

interface OpeningBalanceFieldsProps {
  readonly partnerType: PartnerType
  readonly debt: string
  readonly prepayment: string
  /**
   * Belongs to the pair, not to one input; undefined means no fault, and the note then shows the
   * hint.
   */
  readonly error: string | undefined
  readonly onChangeDebt: (text: string) => void
  readonly onChangePrepayment: (text: string) => void
}

/** What was open between the shop and the partner before the first document: one side or the other. */
export function OpeningBalanceFields({
  partnerType,
  debt,
  prepayment,
  error,
  onChangeDebt,
  onChangePrepayment,
}: OpeningBalanceFieldsProps) {
  const labels = OPENING_BALANCE_LABELS[partnerType]
  return (
    <DetailCard title="期初账款">
      <View style={styles.row}>
        <FormTextField
          {...AMOUNT}
          label={labels.debt}
          value={debt}
          error={error !== undefined}
          onChangeText={onChangeDebt}
        />
        <FormTextField
          {...AMOUNT}
          label={labels.prepayment}
          value={prepayment}
          error={error !== undefined}
          onChangeText={onChangePrepayment}
        />
      </View>
      <FieldNote isError={error !== undefined}>
        {error ?? '开始记账前未结清的金额，只填一项，没有可不填'}
      </FieldNote>
    </DetailCard>
  )
}

/**
 * Spread into both inputs so that they stay alike; flex 1 with minWidth 0 lets them share the row
 * evenly and shrink on a narrow screen.
 */
const AMOUNT = {
  keyboardType: 'decimal-pad',
  voicePurposeId: PRICE_DECIMAL,
  containerStyle: { flex: 1, minWidth: 0, marginBottom: 0 },
} as const

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: Spacing.md },
})
