/*
 * Offers the fields that narrow a statement by event type, settlement status and amount. The
 * filters belong to the caller: each change passes on a copy with one entry replaced, and the
 * fields show whatever comes back. Only the amount fields keep something of their own, the text as
 * it was typed, because a number cannot hold every stage of typing.
 */
import {
  getPartnerStatementEventTypeOptions,
  getPartnerStatementStatusOptions,
  type PartnerStatementFilters,
} from '@corvane/shared/ledger'
import { readTypedNumber } from '@corvane/shared/money'
import { PRICE_DECIMAL } from '@corvane/shared/recognition'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { PillChips } from '../../ui/choices/PillChips'
import { FormTextField } from '../../ui/dialogs/fields'
import { FilterSection } from '../../ui/filters/FilterSection'
import { Colors, Spacing } from '../../ui/tokens'

export interface StatementFilterFormProps {
  readonly partnerType: 'customer' | 'supplier'
  readonly filters: PartnerStatementFilters
  readonly onChange: (filters: PartnerStatementFilters) => void
}

/** Which events of a statement are listed. The time is chosen above the list. */
export function StatementFilterForm({ partnerType, filters, onChange }: StatementFilterFormProps) {
  // The event types on offer depend on the partner type, the statuses do not. A filter that is not
  // set is shown as an empty selection.
  return (
    <>
      <FilterSection label="类型">
        <PillChips
          multiple
          options={getPartnerStatementEventTypeOptions(partnerType)}
          value={filters.eventTypes ?? []}
          onChange={(eventTypes) => onChange({ ...filters, eventTypes })}
        />
      </FilterSection>
      <FilterSection label="结算状态">
        <PillChips
          multiple
          options={getPartnerStatementStatusOptions()}
          value={filters.settlementStatuses ?? []}
          onChange={(settlementStatuses) => onChange({ ...filters, settlementStatuses })}
        />
      </FilterSection>
      <FilterSection label="金额">
        <View style={styles.amounts}>
          <AmountField
            label="最低金额"
            amount={filters.minAmount}
            onChange={(minAmount) => onChange({ ...filters, minAmount })}
          />
          <AppText role="label" style={styles.to}>
            至
          </AppText>
          <AmountField
            label="最高金额"
            amount={filters.maxAmount}
            onChange={(maxAmount) => onChange({ ...filters, maxAmount })}
          />
        </View>
      </FilterSection>
    </>
  )
}

interface AmountFieldProps {
  readonly label: string
  /**
   * Undefined stands for a limit that is not set and shows as an empty field.
   */
  readonly amount: number | undefined
  readonly onChange: (amount: number | undefined) => void
}

function AmountField({ label, amount, onChange }: AmountFieldProps) {
  // Starts from the amount that is already set, so an opened form shows the current limits. The
  // typed text is shown as long as it reads as the current amount. If "50" was typed and the
  // filter is then cleared from outside, 50 no longer equals undefined, and the field turns empty
  // although the text is still kept here.
  const [typed, setTyped] = useState(amount?.toString() ?? '')
  return (
    <FormTextField
      label={label}
      // Who resets the filters empties it, too.
      value={amount === readTypedNumber(typed) ? typed : (amount?.toString() ?? '')}
      onChangeText={(text) => {
        // Text and number must change together. If only the text did, it would no longer match the
        // amount, and the field would jump back to the old value.
        setTyped(text)
        onChange(readTypedNumber(text))
      }}
      keyboardType="decimal-pad"
      voicePurposeId={PRICE_DECIMAL}
      containerStyle={styles.amount}
    />
  )
}

/**
 * Both amount fields share the width evenly, with 至 between them taking just what it needs.
 */
const styles = StyleSheet.create({
  amounts: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  amount: { flex: 1, minWidth: 0, marginBottom: 0 },
  to: { color: Colors.text.secondary },
})
