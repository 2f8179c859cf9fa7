import { StyleSheet } from 'react-native'
import { useIsPullUnfinished } from '../services/sync/requests/syncStore'
import { AppText } from '../ui/AppText'
import { Colors, Spacing } from '../ui/tokens'

/** Until all documents are on the device, sums such as what partners owe aren't the whole truth. */
export function UnfinishedPullNotice() {
  const isPullUnfinished = useIsPullUnfinished()
  if (!isPullUnfinished) return null
  return (
    <AppText role="label" aria-live="polite" style={styles.notice}>
      数据还在下载，数字尚不完整
    </AppText>
  )
}

const styles = StyleSheet.create({
  notice: { paddingVertical: Spacing.xs, color: Colors.text.secondary, textAlign: 'center' },
})
