/*
 * Provides the two ends of the home header: settings on the left, documents and the state of the
 * sync on the right. Both lay out their buttons with the shared header styles.
 */
import { View } from 'react-native'
import { useIsReachable } from '../../ui/navigation/reachableRoutes'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { HomeHeaderButton } from './HomeHeaderButton'
import { homeHeaderStyles } from './homeStyles'
import { SyncStatusButton } from './SyncStatusButton'

export function HomeHeaderLeft() {
  const navigation = useMainNavigation()
  return (
    <View style={homeHeaderStyles.side}>
      <HomeHeaderButton
        label="设置"
        icon="Settings"
        onPress={() => navigation.navigate('Profile')}
      />
    </View>
  )
}

/**
 * The way to the documents is left out when the user can't reach that route, while the sync button
 * stays, so this side is never empty.
 */
export function HomeHeaderRight() {
  const navigation = useMainNavigation()
  const isReachable = useIsReachable()
  return (
    <View style={[homeHeaderStyles.side, homeHeaderStyles.rightSide]}>
      {isReachable(['DocumentCenter']) && (
        <HomeHeaderButton
          label="单据"
          icon="SalesOrder"
          onPress={() => navigation.navigate('DocumentCenter')}
        />
      )}
      <SyncStatusButton />
    </View>
  )
}
