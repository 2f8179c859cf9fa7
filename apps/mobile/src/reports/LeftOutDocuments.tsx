/*
 * Tells how many documents a report left out and links to the first three of them. A link carries
 * only a bill number, so a press first looks among the sales orders of the session's tenant and
 * goes to the exchange screen when none is found there.
 */
import { Q } from '@nozbe/watermelondb'
import { StyleSheet, View } from 'react-native'
import { useDatabase } from '../database/DatabaseProvider'
import { latestByTenant } from '../database/queries/versionedRows'
import { useAppSession } from '../services/session/useAppSession'
import { AppText } from '../ui/AppText'
import { PlatformPressable } from '../ui/containers/PlatformPressable'
import { useMainNavigation } from '../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../ui/tokens'

/** Below figures that would be wrong with them: the documents are named and open. */
export function LeftOutDocuments({ billNos }: { readonly billNos: readonly string[] }) {
  if (billNos.length === 0) return null
  return (
    <View style={styles.documents}>
      <AppText role="body" style={styles.text}>
        {`${billNos.length} 张单据与明细不符，未计入统计`}
      </AppText>
      {billNos.slice(0, MOST_NAMED).map((billNo) => (
        <DocumentLink key={billNo} billNo={billNo} />
      ))}
    </View>
  )
}

function DocumentLink({ billNo }: { readonly billNo: string }) {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const { tenantId } = useAppSession()
  // The search runs on press, not on render, so drawing the links costs no query.
  const open = async () => {
    const isWanted = Q.where('bill_no', billNo)
    const [sale] = await latestByTenant(database, 'sales_orders', tenantId, isWanted).fetch()
    // The order screen wants an id, the exchange screen a bill number, which is why only the order
    // has to be found first.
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
 * Limits the links, not the count: of 5 documents 3 are links, and the text still says 5.
 */
const MOST_NAMED = 3

const styles = StyleSheet.create({
  documents: { paddingHorizontal: Spacing.xl, paddingVertical: Spacing.md },
  text: { color: Colors.text.secondary, textAlign: 'center' },
  link: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  billNo: { color: Colors.primary.main },
})
