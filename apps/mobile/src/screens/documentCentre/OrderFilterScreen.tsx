import { StyleSheet } from 'react-native'
import { useOrderFilters } from '../../documents/data/filters/useListFilters'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { DocumentFilterForm } from './DocumentFilterForm'
import { useDocumentListPrefsStore } from './useDocumentListPrefs'

/** The filters of one list of documents on a page of their own. */
export function OrderFilterScreen() {
  const navigation = useMainNavigation()
  const { listKey } = useRouteParams('OrderFilter')
  const { filters, setFilters, resetFilters } = useOrderFilters(listKey)
  const { hideVoidedDocs, setHideVoidedDocs } = useDocumentListPrefsStore()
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
      <DocumentFilterForm
        tab={listKey}
        filters={filters}
        onChange={setFilters}
        hideVoided={hideVoidedDocs}
        onHideVoidedChange={setHideVoidedDocs}
      />
    </KeyboardSafeFormScreen>
  )
}

const styles = StyleSheet.create({
  page: { backgroundColor: Colors.background.primary },
  content: { padding: Spacing.lg },
})
