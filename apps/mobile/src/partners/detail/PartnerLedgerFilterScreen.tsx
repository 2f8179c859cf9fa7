import { StyleSheet } from 'react-native'
import { usePartnerStatementFilters } from '../../documents/data/filters/useListFilters'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { StatementFilterForm } from './StatementFilterForm'

/** The filters of all customers' or all suppliers' statements on a page of their own. */
export function PartnerLedgerFilterScreen() {
  const navigation = useMainNavigation()
  const { listKey } = useRouteParams('PartnerLedgerFilter')
  const { filters, setFilters, resetFilters } = usePartnerStatementFilters(listKey)
  return (
    <KeyboardSafeFormScreen
      style={styles.page}
      contentContainerStyle={styles.content}
      footer={
        <DetailFooter
          iconActions={[{ key: 'reset', icon: 'RotateCcw', label: '清除', onPress: resetFilters }]}
          primaryAction={{ label: '完成', onPress: navigation.goBack }}
        />
      }
    >
      <StatementFilterForm partnerType={listKey} filters={filters} onChange={setFilters} />
    </KeyboardSafeFormScreen>
  )
}

const styles = StyleSheet.create({
  page: { backgroundColor: Colors.background.primary },
  content: { padding: Spacing.lg },
})
