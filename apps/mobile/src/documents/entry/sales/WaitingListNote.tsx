import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { LoadingView } from '../../../ui/LoadingView'
import { Colors, Spacing } from '../../../ui/tokens'

/** Above the rows of a list, as long as there are none. */
export function WaitingListNote({
  isLoading,
  isEmpty,
  emptyText,
}: {
  readonly isLoading: boolean
  readonly isEmpty: boolean
  readonly emptyText: string
}) {
  if (!isEmpty) return null
  if (isLoading) {
    return (
      <View style={styles.loading}>
        <LoadingView />
      </View>
    )
  }
  return (
    <AppText role="body" style={styles.note}>
      {emptyText}
    </AppText>
  )
}

const styles = StyleSheet.create({
  loading: { minHeight: 120 },
  note: { paddingVertical: Spacing.huge, color: Colors.text.secondary, textAlign: 'center' },
})
