import { StyleSheet, View } from 'react-native'
import { ActionButton } from '../../../ui/business/ActionButton'
import type { Routes } from '../../../ui/navigation/routes'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { NoAccessState } from '../../../ui/permissions/NoAccessState'
import { Colors, Spacing } from '../../../ui/tokens'

export interface ViewersOnlyProps {
  readonly documents: NonNullable<NonNullable<Routes['DocumentCenter']>['initialTab']>
}

/** For those who may read the documents of a kind, but write none. */
export function ViewersOnly({ documents: initialTab }: ViewersOnlyProps) {
  const navigation = useMainNavigation()
  return (
    <View style={styles.page}>
      <NoAccessState
        title="没有开单权限"
        message="您可以查看历史单据。需要开单时，请联系管理员获取权限。"
      />
      <View style={styles.action}>
        <ActionButton onPress={() => navigation.push('DocumentCenter', { initialTab })}>
          查看历史单据
        </ActionButton>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background.primary },
  action: { alignItems: 'center', padding: Spacing.xl },
})
