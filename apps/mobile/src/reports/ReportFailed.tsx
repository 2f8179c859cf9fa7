/*
 * Stands where a report has no figures to show. Only a ReportDataError brings bill numbers; for
 * these it tells the count and links the first three, and a press on one looks for a sales order
 * before it turns to the exchange screen. The retry view is drawn for every error, below the links
 * if there are any.
 */
import { Q } from '@nozbe/watermelondb'
import { StyleSheet, View } from 'react-native'
import { useDatabase } from '../database/DatabaseProvider'
import { latestByTenant } from '../database/queries/versionedRows'
import { ReportDataError } from '../queries/errors'
import { useAppSession } from '../services/session/useAppSession'
import { AppText } from '../ui/AppText'
import { PlatformPressable } from '../ui/containers/PlatformPressable'
import { LoadFailedView } from '../ui/LoadFailedView'
import { useMainNavigation } from '../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../ui/tokens'

export interface ReportFailedProps {
  readonly error: Error
  readonly onRetry: () => void
}

/** In place of figures. A wrong one is worse than none: the documents that spoil them are named and open. */
export function ReportFailed({ error, onRetry }: ReportFailedProps) {
  // Other errors name no documents, so the empty list leaves the retry view alone on the screen.
  const billNos = error instanceof ReportDataError ? error.billNos : []
  return (
    <View style={styles.failed}>
      {billNos.length > 0 && (
        <>
          <AppText role="body" style={styles.text}>
            {`${billNos.length} 张单据与明细不符，核对后才能统计`}
          </AppText>
          {billNos.slice(0, MOST_NAMED).map((billNo) => (
            <DocumentLink key={billNo} billNo={billNo} />
          ))}
        </>
      )}
      <LoadFailedView onRetry={onRetry} />
    </View>
  )
}

function DocumentLink({ billNo }: { readonly billNo: string }) {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const { tenantId } = useAppSession()
  const open = async () => {
    const isWanted = Q.where('bill_no', billNo)
    const [sale] = await latestByTenant(database, 'sales_orders', tenantId, isWanted).fetch()
    // A bill number that matches no sales order of this tenant is taken for that of an exchange.
    if (sale) navigation.navigate('SalesOrderDetail', { orderId: sale.id })
    else navigation.navigate('SalesExchangeDetail', { billNo })
  }
  return (
    <PlatformPressable accessibilityRole="link" onPress={() => void open()} style={styles.link}>
      <AppText role="body" style={styles.billNo}>
        {billNo}
      </AppText>
    </PlatformPressable>
  )
}

/**
 * With 5 bill numbers the text says 5 and three links follow; with two, slice simply gives both.
 */
const MOST_NAMED = 3

const styles = StyleSheet.create({
  failed: { minHeight: 180, paddingHorizontal: Spacing.xl, paddingVertical: Spacing.md },
  text: { color: Colors.text.secondary, textAlign: 'center' },
  link: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  billNo: { color: Colors.primary.main },
})
