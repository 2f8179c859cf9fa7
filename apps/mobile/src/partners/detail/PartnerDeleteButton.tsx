/*
 * Draws the secondary button, with its label in the danger colour, that leads to the deletion
 * warning. Pressing it deletes nothing: it navigates with the partner's type, id and name as route
 * parameters. The type also picks the wording of the label.
 */
import { StyleSheet } from 'react-native'
import { ActionButton } from '../../ui/business/ActionButton'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { DELETION_TEXTS } from '../deletion/texts'
import type { ShownPartner } from './usePartnerDetailTabs'

/** Last on the page. What deleting means is told on the next screen. */
export function PartnerDeleteButton({ partner }: { readonly partner: ShownPartner }) {
  const navigation = useMainNavigation()
  return (
    <ActionButton
      variant="secondary"
      onPress={() => navigation.navigate('PartnerDeletionWarning', { ...partner })}
      style={styles.button}
      textStyle={styles.label}
    >
      {DELETION_TEXTS[partner.partnerType].title}
    </ActionButton>
  )
}

const styles = StyleSheet.create({
  button: { marginHorizontal: Spacing.lg, marginTop: Spacing.sm, marginBottom: Spacing.xl },
  label: { color: Colors.danger },
})
