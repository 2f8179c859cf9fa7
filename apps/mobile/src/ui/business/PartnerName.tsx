import { DELETED_PARTNER_SUFFIX, formatPartnerDisplayName } from '@corvane/shared/records'
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native'
import { AppText, type AppTextProps } from '../AppText'
import { Colors, Spacing } from '../tokens'

export interface PartnerNameProps {
  readonly name: string
  readonly deleted?: boolean | undefined
  readonly role?: AppTextProps['role'] | undefined
  readonly style?: StyleProp<TextStyle>
  readonly numberOfLines?: number | undefined
  readonly testID?: string | undefined
  readonly deletedTestID?: string | undefined
}

/** A customer or supplier. Where room is short the name is cut, never the word that they are gone. */
export function PartnerName({
  name,
  deleted = false,
  role = 'title',
  style,
  numberOfLines = 1,
  testID,
  deletedTestID = testID && `${testID}-deleted`,
}: PartnerNameProps) {
  return (
    <View accessible aria-label={formatPartnerDisplayName(name, deleted)} style={styles.row}>
      <AppText
        role={role}
        numberOfLines={numberOfLines}
        testID={testID}
        style={[style, styles.name, deleted && styles.deleted]}
      >
        {name}
      </AppText>
      {deleted && (
        <AppText
          role={role}
          numberOfLines={1}
          testID={deletedTestID}
          style={[style, styles.suffix, styles.deleted]}
        >
          {DELETED_PARTNER_SUFFIX}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'baseline', flexShrink: 1, minWidth: 0 },
  name: { flexShrink: 1 },
  suffix: { flexShrink: 0, marginLeft: Spacing.xs },
  deleted: { color: Colors.error.main },
})
