import { usePartnerStatementFilters } from '../../screenData/filters/useListFilters'
import { FilterPage } from '../../ui/filters/FilterPage'
import { useRouteParams } from '../../ui/navigation/useMainNavigation'
import { StatementFilterForm } from './StatementFilterForm'

/** The filters of all customers' or all suppliers' statements on a page of their own. */
export function PartnerLedgerFilterScreen() {
  const { listKey } = useRouteParams('PartnerLedgerFilter')
  const { filters, setFilters, resetFilters } = usePartnerStatementFilters(listKey)
  return (
    <FilterPage onReset={resetFilters}>
      <StatementFilterForm partnerType={listKey} filters={filters} onChange={setFilters} />
    </FilterPage>
  )
}
