import { StyleSheet } from 'react-native'
import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { AppText } from '../AppText'
import { Colors, Spacing } from '../tokens'

/** On what can't be saved without a network: nobody is to learn of it only when all is entered. */
export function OfflineNote() {
  if (!useIsDeviceOffline()) return null
  return (
    <AppText role="label" style={styles.note}>
      现在没有网络，可以先填，联网后才能保存
    </AppText>
  )
}

const styles = StyleSheet.create({
  note: {
    marginBottom: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.default,
    backgroundColor: Colors.border.warningBand,
    textAlign: 'center',
  },
})
