import { ScrollView, View } from 'react-native'
import { UnfinishedPullNotice } from '../../partners/lists/UnfinishedPullNotice'
import { LargeActionCard } from '../../ui/containers/LargeActionCard'
import { PageContainer } from '../../ui/containers/PageContainer'
import { navigate } from '../../ui/navigation/navigationRef'
import { useIsReachable } from '../../ui/navigation/reachableRoutes'
import type { RouteTarget } from '../../ui/navigation/routes'
import { DashboardCard } from './DashboardCard'
import { homeStyles } from './homeStyles'
import { MoreMenuGrid } from './MoreMenuGrid'
import { MORE_MENU_DEFINITIONS } from './moreMenu'
import { QuickActionRow } from './QuickActionRow'
import { useHomeEntries } from './useHomeEntries'
import { useHomeFigures } from './useHomeFigures'

/** How the day goes, and the way to all work. */
export function HomeScreen() {
  const isReachable = useIsReachable()
  const { stock, ...figures } = useHomeFigures()
  const { largeActions, quickActions, menuRows, assistant } = useHomeEntries()

  const wayTo = (...target: RouteTarget) =>
    isReachable(target) ? () => navigate(...target) : undefined
  const openMenuItem = (id: string) => {
    const entry = MORE_MENU_DEFINITIONS.find((one) => one.id === id)
    if (entry) navigate(...entry.target)
  }
  const quickItems = [...quickActions, ...(assistant ? [assistant] : [])].map((action) => ({
    ...action,
    id: action.target[0],
    onPress: () => navigate(...action.target),
  }))

  return (
    <PageContainer>
      <ScrollView contentContainerStyle={homeStyles.content}>
        <UnfinishedPullNotice />
        <DashboardCard
          {...figures}
          stockReadFailed={stock.failed}
          onPressSalesAmount={wayTo('UnifiedReport')}
          onPressSalesQuantity={wayTo('UnifiedReport')}
          onPressStock={stock.failed ? stock.retry : wayTo('ProductList')}
        />
        {largeActions.length > 0 && (
          <View style={homeStyles.largeActions}>
            {largeActions.map(({ target, ...card }) => (
              <LargeActionCard key={target[0]} {...card} onPress={() => navigate(...target)} />
            ))}
          </View>
        )}
        {quickItems.length > 0 && <QuickActionRow items={quickItems} />}
        <MoreMenuGrid expanded={menuRows.length > 0} rows={menuRows} onPressItem={openMenuItem} />
      </ScrollView>
    </PageContainer>
  )
}
