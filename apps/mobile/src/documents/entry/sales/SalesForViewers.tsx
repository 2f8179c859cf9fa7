/*
 * Shows users without the right to sell a notice and one button, which opens the document centre
 * on its sales tab.
 */
import { StyleSheet, View } from 'react-native'
import { ActionButton } from '../../../ui/business/ActionButton'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { NoAccessState } from '../../../ui/permissions/NoAccessState'
import { Colors, Spacing } from '../../../ui/tokens'

/** Who may only look begins here, too: their work is in the document centre. */
export function SalesForViewers() {
  const navigation = useMainNavigation()
  return (
    <View style={styles.page}>
      <NoAccessState title="无开单权限" message="您可以查看销售单据，不能开单。" />
      <ActionButton
        onPress={() => navigation.navigate('DocumentCenter', { initialTab: 'sales' })}
        style={styles.button}
      >
        查看销售单
      </ActionButton>
    </View>
  )
}

/**
 * The page fills the space, while the button centres itself across it instead of stretching to the
 * full width.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background.primary },
  button: { alignSelf: 'center', marginBottom: Spacing.huge },
})
