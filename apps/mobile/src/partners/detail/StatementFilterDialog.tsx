import {
  getPartnerStatementEventTypeOptions,
  getPartnerStatementStatusOptions,
  type PartnerStatementFilters,
} from '@corvane/shared/ledger'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { PillChips } from '../../ui/choices/PillChips'
import { FilterPanel } from '../../ui/filters/FilterPanel'
import { FilterSection } from '../../ui/filters/FilterSection'
import { SmartVoiceInput } from '../../ui/inputs/SmartVoiceInput'
import { Colors, Spacing } from '../../ui/tokens'

export interface StatementFilterDialogProps {
  readonly visible: boolean
  readonly partnerType: 'customer' | 'supplier'
  readonly filters: PartnerStatementFilters
  readonly onChange: (filters: PartnerStatementFilters) => void
  readonly onClose: () => void
}

/** Which events of a statement are listed. The time is chosen above the list. */
export function StatementFilterDialog({ visible, ...dialog }: StatementFilterDialogProps) {
  return visible ? <OpenDialog {...dialog} /> : null
}

function OpenDialog({
  partnerType,
  filters,
  onChange,
  onClose,
}: Omit<StatementFilterDialogProps, 'visible'>) {
  const [draft, setDraft] = useState(filters)
  const [least, setLeast] = useState(filters.minAmount?.toString() ?? '')
  const [most, setMost] = useState(filters.maxAmount?.toString() ?? '')
  const apply = () => {
    onChange({ ...draft, minAmount: readAmount(least), maxAmount: readAmount(most) })
    onClose()
  }
  const clear = () => {
    onChange({})
    onClose()
  }
  return (
    <FilterPanel visible title="筛选往来" onClose={onClose} onReset={clear} onApply={apply}>
      <FilterSection label="类型">
        <PillChips
          multiple
          options={getPartnerStatementEventTypeOptions(partnerType)}
          value={draft.eventTypes ?? []}
          onChange={(eventTypes) => setDraft({ ...draft, eventTypes })}
        />
      </FilterSection>
      <FilterSection label="结算状态">
        <PillChips
          multiple
          options={getPartnerStatementStatusOptions()}
          value={draft.settlementStatuses ?? []}
          onChange={(settlementStatuses) => setDraft({ ...draft, settlementStatuses })}
        />
      </FilterSection>
      <FilterSection label="金额">
        <View style={styles.amounts}>
          <AmountField label="最低金额" value={least} onChange={setLeast} />
          <AppText role="label" style={styles.to}>
            至
          </AppText>
          <AmountField label="最高金额" value={most} onChange={setMost} />
        </View>
      </FilterSection>
    </FilterPanel>
  )
}

interface AmountFieldProps {
  readonly label: string
  readonly value: string
  readonly onChange: (text: string) => void
}

function AmountField({ label, value, onChange }: AmountFieldProps) {
  return (
    <SmartVoiceInput
      label={label}
      value={value}
      onChangeText={onChange}
      keyboardType="decimal-pad"
      showIcon={false}
      containerStyle={styles.amount}
    />
  )
}

/** What is no amount filters nothing. */
function readAmount(text: string): number | undefined {
  const amount = Number(text)
  return text.trim() === '' || !Number.isFinite(amount) ? undefined : amount
}

const styles = StyleSheet.create({
  amounts: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  amount: { flex: 1, minWidth: 0, backgroundColor: Colors.background.primary },
  to: { color: Colors.text.secondary },
})
