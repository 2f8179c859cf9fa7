/*
 * Fills a pane with a centred title and hint, which by default ask the user to choose something
 * from the list.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { Colors, Spacing } from '../tokens'

export interface MasterDetailEmptyPaneProps {
  readonly title?: string
  readonly hint?: string
  readonly testID?: string
}

/**
 * Each text has its own default: giving just a title keeps the hint, which speaks of a list on the
 * left. Give both where that isn't so.
 */
export function MasterDetailEmptyPane({
  title = '请选择一项',
  hint = '从左侧列表选择以查看详情',
  testID,
}: MasterDetailEmptyPaneProps) {
  return (
    <View testID={testID} style={styles.pane}>
      <AppText role="title" style={styles.title}>
        {title}
      </AppText>
      <AppText role="body" style={styles.hint}>
        {hint}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  pane: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.xxl,
    backgroundColor: Colors.background.primary,
  },
  title: { fontWeight: '600', textAlign: 'center' },
  hint: { color: Colors.text.secondary, textAlign: 'center' },
})
