import { StyleSheet } from 'react-native'
import { useIsDeviceOffline } from '../../../services/offline/useIsDeviceOffline'
import { AppText } from '../../../ui/AppText'
import { Colors, Spacing } from '../../../ui/tokens'

/** Above every document but sales: nobody is to learn of it only when all is entered. */
export function OfflineNote() {
  if (!useIsDeviceOffline()) return null
  return (
    <AppText role="label" style={styles.note}>
      现在没有网络，可以先填，联网后才能提交
    </AppText>
  )
}

const styles = StyleSheet.create({
  note: {
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.default,
    backgroundColor: Colors.border.warningBand,
    textAlign: 'center',
  },
})
