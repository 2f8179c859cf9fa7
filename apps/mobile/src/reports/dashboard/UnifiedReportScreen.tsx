/*
 * Hosts the sales, finance and purchase tabs over one date range. Permissions filter the tabs
 * first and the active one is picked from the rest, so the header and the content agree. The range
 * is held here, not in the tabs, and so survives a switch between them.
 */
import { useState } from 'react'
import { LOCAL_DATA_QUERY_ROOT } from '../../queries/reports/queryRoots'
import { UnfinishedPullNotice } from '../../screenData/UnfinishedPullNotice'
import { usePermissionCheck } from '../../services/rights/rights'
import { PageContainer } from '../../ui/containers/PageContainer'
import { useInvalidateQueriesOnFocus } from '../../ui/services/useRefreshOnFocus'
import { ReportHead, useReportDates } from '../ReportHead'
import { FinanceTab } from './FinanceTab'
import { PurchaseTab } from './PurchaseTab'
import { SalesTab } from './SalesTab'

const TABS = [
  { key: 'sales', label: '销售', permission: 'reports.sales.view', Content: SalesTab },
  { key: 'finance', label: '财务', permission: 'reports.account.view', Content: FinanceTab },
  { key: 'purchase', label: '进货', permission: 'reports.product.view', Content: PurchaseTab },
] as const

/**
 * Lists the query root of each tab; a tab that reads under another root must add it here to be
 * invalidated on focus.
 */
const REPORTS = [
  [LOCAL_DATA_QUERY_ROOT.salesReport],
  [LOCAL_DATA_QUERY_ROOT.financeReport],
  [LOCAL_DATA_QUERY_ROOT.purchaseReport],
] as const

/** The business over a span of time. Whoever may see no tab at all is turned away before. */
export function UnifiedReportScreen() {
  const { checkPermission } = usePermissionCheck()
  const [chosenTab, setChosenTab] = useState<(typeof TABS)[number]['key']>('sales')
  const { dateRange, dates } = useReportDates('today')
  useInvalidateQueriesOnFocus(REPORTS)

  const tabs = TABS.filter(({ permission }) => checkPermission(permission))
  // The initial 'sales' may not be permitted: a user with finance alone gets finance. With no
  // permitted tab this is undefined and no content is drawn.
  const active = tabs.find(({ key }) => key === chosenTab) ?? tabs[0]
  return (
    <PageContainer testID="unified-report-screen-root">
      <ReportHead
        dates={dates}
        items={tabs}
        activeKey={active?.key}
        onChange={setChosenTab}
        testID="unified-report-main-tabs"
      />
      <UnfinishedPullNotice />
      {active && <active.Content key={active.key} dateRange={dateRange} />}
    </PageContainer>
  )
}
