/*
 * Shows the documents of one clerk in the period that the route gives. The outer component decides
 * on access; the inner one reads and draws. The route's dates become a range, the range a scope,
 * and the scope joined with the clerk's id is what the reader is asked for. A press opens the
 * exchange or the order screen, by the type of the document.
 */
import { permissionDeniedMessage } from '@corvane/shared/records'
import { useNavigation } from '@react-navigation/native'
import { useLayoutEffect, useMemo } from 'react'
import { LOCAL_DATA_QUERY_ROOT } from '../queries/reports/queryRoots'
import { readStaffDocuments, type StaffDocument } from '../queries/reports/staffDocuments'
import { useVisibleSalesCreator } from '../screenData/lists/useVisibleSalesCreator'
import { usePermission } from '../services/rights/rights'
import { PageContainer } from '../ui/containers/PageContainer'
import { useMainNavigation, useRouteParams } from '../ui/navigation/useMainNavigation'
import { NoAccessState } from '../ui/permissions/NoAccessState'
import { ReportList } from './ReportList'
import { SalesReportOrderRow } from './rows/SalesReportOrderRow'
import { useReport, useReportScope } from './useReport'

/** What one clerk sold in a time. */
export function ReportStaffOrdersScreen() {
  const { staffId } = useRouteParams('ReportStaffOrders')
  const seenStaff = useVisibleSalesCreator()
  // undefined sets no limit, while an id lets only that clerk pass: with 'u1' seen, 'u1' gets the
  // list and 'u2' the message.
  if (seenStaff === undefined || seenStaff === staffId) return <StaffDocuments />
  return <NoAccessState message={permissionDeniedMessage('sensitive.order.view_others')} />
}

/**
 * A component of its own, so that its hooks, and with them the read, don't run for a user without
 * access.
 */
function StaffDocuments() {
  const header = useNavigation()
  const navigation = useMainNavigation()
  const { staffId, staffName, startDate, endDate } = useRouteParams('ReportStaffOrders')
  const canViewProfit = usePermission('sensitive.price.profit')
  // New Date objects on each render would make the range a new one every time.
  const range = useMemo(
    () => ({ startDate: new Date(startDate), endDate: new Date(endDate) }),
    [startDate, endDate],
  )
  const shop = useReportScope(range)
  const scope = useMemo(() => ({ ...shop, createdBy: staffId }), [shop, staffId])
  const documents = useReport({
    root: LOCAL_DATA_QUERY_ROOT.salesReport,
    what: 'documents of staff',
    scope,
    read: readStaffDocuments,
  })
  useLayoutEffect(() => header.setOptions({ title: `${staffName} 的单据` }), [header, staffName])

  const open = ({ id, billNo, documentType }: StaffDocument) =>
    documentType === 'sales_exchange'
      ? navigation.navigate('SalesExchangeDetail', { billNo })
      : navigation.navigate('SalesOrderDetail', { orderId: id })
  return (
    <PageContainer>
      <ReportList
        rows={documents}
        keyOf={({ id }) => id}
        extraData={canViewProfit}
        emptyIcon="FileText"
        emptyText="暂无单据"
        renderRow={(document) => (
          <SalesReportOrderRow
            item={document}
            canViewProfit={canViewProfit}
            onPress={() => open(document)}
            testID={`order-item-${document.id}`}
          />
        )}
      />
    </PageContainer>
  )
}
