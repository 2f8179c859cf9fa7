import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { headerTitleStyles } from '../../../ui/header/CustomHeader'
import { heading } from '../../../ui/heading'

/** The title of an entry screen, with whom the document is for. */
export function EntryTitle({
  title,
  children,
}: {
  readonly title: string
  readonly children?: ReactNode
}) {
  return (
    <View style={[headerTitleStyles.titleRow, styles.row]}>
      <AppText role="title" {...heading(1)} style={headerTitleStyles.titleText}>
        {title}
      </AppText>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { maxWidth: '100%' },
})
