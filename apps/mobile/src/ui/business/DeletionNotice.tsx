import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { heading } from '../heading'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius, Spacing } from '../tokens'

export interface DeletionNoticeProps {
  readonly title: string
  readonly warning?: string | undefined
  /** What is lost and what stays, one by one. */
  readonly notes: readonly string[]
}

/** Heads a page on which something is deleted for good. The page sets its parts apart. */
export function DeletionNotice({ title, warning, notes }: DeletionNoticeProps) {
  return (
    <>
      <View style={styles.disc}>
        <AppIcon name="Alert" size={40} color={Colors.error.main} />
      </View>
      <AppText role="title" {...heading(2)} style={styles.title}>
        {title}
      </AppText>
      {warning && (
        <AppText role="body" style={styles.warning}>
          {warning}
        </AppText>
      )}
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
    </>
  )
}

const styles = StyleSheet.create({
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
})
