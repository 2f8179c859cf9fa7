/*
 * Shows the same filter form as the footer panel, for the list named by the route's listKey.
 * Changes go straight to the filters of that list, so there is nothing to hand back on leaving the
 * page.
 */
import { useOrderFilters } from '../../screenData/filters/useListFilters'
import { FilterPage } from '../../ui/filters/FilterPage'
import { useRouteParams } from '../../ui/navigation/useMainNavigation'
import { DocumentFilterForm } from './DocumentFilterForm'
import { useDocumentListPrefsStore } from './useDocumentListPrefs'

/** The filters of one list of documents on a page of their own. */
export function OrderFilterScreen() {
  const { listKey } = useRouteParams('OrderFilter')
  const { filters, setFilters, resetFilters } = useOrderFilters(listKey)
  // Taken from the preferences store and not from the list's filters, so it is set without a
  // listKey.
  const { hideVoidedDocs, setHideVoidedDocs } = useDocumentListPrefsStore()
  return (
    <FilterPage onReset={resetFilters}>
      <DocumentFilterForm
        tab={listKey}
        filters={filters}
        onChange={setFilters}
        hideVoided={hideVoidedDocs}
        onHideVoidedChange={setHideVoidedDocs}
      />
    </FilterPage>
  )
}
