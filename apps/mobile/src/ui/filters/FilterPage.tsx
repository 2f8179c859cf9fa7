import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { DetailFooter } from '../detail/DetailFooter'
import { KeyboardSafeFormScreen } from '../layout/KeyboardSafeFormScreen'
import { useMainNavigation } from '../navigation/useMainNavigation'
import { Colors, Spacing } from '../tokens'

interface FilterPageProps {
  readonly children: ReactNode
  readonly onReset: () => void
}

/** The filters of a list on a page of their own. Unlike those of a panel, they hold while they are chosen. */
export function FilterPage({ children, onReset }: FilterPageProps) {
  const navigation = useMainNavigation()
  return (
    <KeyboardSafeFormScreen
      style={styles.page}
      contentContainerStyle={styles.content}
      footer={
        <DetailFooter
          iconActions={[{ key: 'reset', icon: 'RotateCcw', label: '清除', onPress: onReset }]}
          primaryAction={{ label: '完成', onPress: navigation.goBack }}
        />
      }
    >
      {children}
    </KeyboardSafeFormScreen>
  )
}

const styles = StyleSheet.create({
  page: { backgroundColor: Colors.background.primary },
  content: { padding: Spacing.lg },
})
