import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { dockFooterStyles } from '../../ui/business/dockFooterStyles'
import { PageContainer } from '../../ui/containers/PageContainer'
import { heading } from '../../ui/heading'
import { AppIcon } from '../../ui/icons/AppIcon'
import { contentColumn } from '../../ui/layout/contentColumn'
import { useRouteParams } from '../../ui/navigation/useMainNavigation'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { DELETION_TEXTS } from './texts'
import { usePartnerDeletion } from './usePartnerDeletion'

export function PartnerDeletionWarningScreen() {
  const partner = useRouteParams('PartnerDeletionWarning')
  const { title, subject, warning, notes } = DELETION_TEXTS[partner.partnerType]
  const { state, askToDelete, returnToList } = usePartnerDeletion(partner)
  const { bottom } = useSafeAreaInsets()
  return (
    <PageContainer hasFooterActions>
      <ScrollView contentContainerStyle={[contentColumn, styles.content]}>
        <View style={styles.disc}>
          <AppIcon name="Alert" size={40} color={Colors.error.main} />
        </View>
        <AppText role="title" {...heading(2)} style={styles.title}>
          {title}
        </AppText>
        <AppText role="body" style={styles.warning}>
          {warning}
        </AppText>
        <View role="list" style={styles.notes}>
          {notes.map((note) => (
            <View key={note} role="listitem" style={styles.note}>
              <AppText role="body" aria-hidden style={styles.noteText}>
                •
              </AppText>
              <AppText role="body" style={styles.noteText}>
                {note}
              </AppText>
            </View>
          ))}
        </View>
      </ScrollView>
      <View style={[dockFooterStyles.dockSurface, { paddingBottom: Math.max(bottom, Spacing.lg) }]}>
        <View style={[contentColumn, styles.dock]}>
          {state === 'deleted' ? (
            <ActionButton onPress={returnToList}>返回列表</ActionButton>
          ) : (
            <ActionButton
              variant="outline"
              loading={state === 'deleting'}
              onPress={() => void askToDelete()}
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
  disc: {
    width: 80,
    height: 80,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    borderRadius: 40,
    backgroundColor: Colors.error.light,
  },
  title: { fontWeight: '600', textAlign: 'center' },
  warning: {
    padding: Spacing.lg,
    borderRadius: Radius.item,
    backgroundColor: Colors.status.errorLight,
    color: Colors.error.main,
  },
  notes: { gap: Spacing.md },
  note: { flexDirection: 'row', gap: Spacing.sm },
  noteText: { flexShrink: 1, color: Colors.text.secondary },
  dock: { paddingHorizontal: Spacing.lg },
  delete: { borderColor: Colors.error.main },
  deleteLabel: { color: Colors.error.main },
})
