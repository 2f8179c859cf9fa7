/*
 * Warns of what deleting a customer or supplier means and offers the button that asks for it. The
 * wording comes from `DELETION_TEXTS` by partner type, and the work is done by
 * `usePartnerDeletion`, whose `state` decides which button is shown. The screen keeps no state of
 * its own.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { ActionButton } from '../../ui/business/ActionButton'
import { DeletionNotice } from '../../ui/business/DeletionNotice'
import { dockFooterStyles } from '../../ui/business/dockFooterStyles'
import { PageContainer } from '../../ui/containers/PageContainer'
import { contentColumn } from '../../ui/layout/contentColumn'
import { useRouteParams } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { DELETION_TEXTS } from './texts'
import { usePartnerDeletion } from './usePartnerDeletion'

export function PartnerDeletionWarningScreen() {
  const partner = useRouteParams('PartnerDeletionWarning')
  const { title, subject, warning, notes } = DELETION_TEXTS[partner.partnerType]
  // The hook leads back to the list by itself after a deletion. The return button matters when
  // that did not work and the screen is still open, since the partner can't be deleted a second
  // time.
  const { state, askToDelete, returnToList } = usePartnerDeletion(partner)
  // Devices without a bottom inset report 0, so the dock takes the larger of the inset and its own
  // spacing.
  const { bottom } = useSafeAreaInsets()
  return (
    <PageContainer hasFooterActions>
      <ScrollView contentContainerStyle={[contentColumn, styles.content]}>
        <DeletionNotice title={title} warning={warning} notes={notes} />
      </ScrollView>
      <View style={[dockFooterStyles.dockSurface, { paddingBottom: Math.max(bottom, Spacing.lg) }]}>
        <View style={[contentColumn, styles.dock]}>
          {state === 'deleted' ? (
            <ActionButton onPress={returnToList}>返回列表</ActionButton>
          ) : (
            <ActionButton
              variant="outline"
              loading={state === 'deleting'}
              onPress={askToDelete}
              style={styles.delete}
              textStyle={styles.deleteLabel}
            >
              {`申请删除${subject}`}
            </ActionButton>
          )}
        </View>
      </View>
    </PageContainer>
  )
}

const styles = StyleSheet.create({
  content: { paddingHorizontal: Spacing.lg, paddingVertical: Spacing.xl, gap: Spacing.lg },
  dock: { paddingHorizontal: Spacing.lg },
  delete: { borderColor: Colors.error.main },
  deleteLabel: { color: Colors.error.main },
})
