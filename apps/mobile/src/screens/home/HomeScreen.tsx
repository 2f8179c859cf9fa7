/*
 * Composes the home screen from the entries that useHomeEntries grants: figures first, then large
 * actions, the quick row, the menu and a preview of new arrivals. Entries carry route targets,
 * which are turned into press handlers here. Whether news is shown also shapes the menu: with news
 * it folds and the quick row gets a button for it, without news it stays open. The voice button
 * lies outside the scroll view, so it doesn't move with the content.
 */
import { ScrollView, View } from 'react-native'
import { UnfinishedPullNotice } from '../../screenData/UnfinishedPullNotice'
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import { LargeActionCard } from '../../ui/containers/LargeActionCard'
import { PageContainer } from '../../ui/containers/PageContainer'
import { contentColumn } from '../../ui/layout/contentColumn'
import { navigate } from '../../ui/navigation/navigationRef'
import { useIsReachable } from '../../ui/navigation/reachableRoutes'
import { Colors } from '../../ui/tokens'
import { HOME_VOICE_FAB_REST_ANCHOR_ID } from '../../voice/button/placement'
import { GlobalVoiceButton, useQuickSaleEnabled } from '../../voice/quickSale/GlobalVoiceButton'
import { NewArrivalsPreview } from '../newArrivals/NewArrivalsPreview'
import { DashboardCard } from './DashboardCard'
import { homeStyles } from './homeStyles'
import { MoreMenuGrid } from './MoreMenuGrid'
import { MORE_MENU_DEFINITIONS } from './moreMenu'
import { toggleMoreMenu, useMoreMenuStore } from './moreMenuStore'
import { type QuickActionItem, QuickActionRow } from './QuickActionRow'
import { type QuickAction, useHomeEntries } from './useHomeEntries'

/** How the day goes, and the way to all work. */
export function HomeScreen() {
  const isReachable = useIsReachable()
  const { largeActions, quickActions, menuRows, assistant } = useHomeEntries()
  // The flag's hook has to stand before the &&. The other way round it would be skipped whenever
  // the route isn't reachable, and React needs the same hooks on each render.
  const showsNews =
    useTenantFeatureFlag('newArrivalsHomeEnabled') && isReachable(['NewArrivalsFeed'])
  // Without news below it, the menu has the room to be always open.
  const isMenuOpen = useMoreMenuStore(({ isExpanded }) => isExpanded) || !showsNews

  // The grid reports only an id, so the target is looked up in the definitions; an unknown id does
  // nothing.
  const openMenuItem = (id: string) => {
    const entry = MORE_MENU_DEFINITIONS.find((one) => one.id === id)
    if (entry) navigate(...entry.target)
  }
  // The route's name becomes the id and with it the React key, so two quick actions mustn't lead
  // to the same route.
  const toItem = (action: QuickAction): QuickActionItem => ({
    ...action,
    id: action.target[0],
    onPress: () => navigate(...action.target),
  })
  // The order matters: the assistant comes last, next to the room kept for the voice button, and
  // its id is replaced by the one that QuickActionRow looks for. Three quick actions with news, a
  // filled menu and the assistant make five items.
  const quickItems = [
    ...quickActions.map(toItem),
    ...(showsNews && menuRows.length > 0 ? [MORE] : []),
    ...(assistant ? [{ ...toItem(assistant), id: HOME_VOICE_FAB_REST_ANCHOR_ID }] : []),
  ]
  // It rests beside the assistant's entry.
  const hasVoiceButton = useQuickSaleEnabled() && assistant !== undefined

  return (
    <PageContainer>
      <ScrollView contentContainerStyle={[contentColumn, homeStyles.content]}>
        <UnfinishedPullNotice />
        <DashboardCard />
        {largeActions.length > 0 && (
          <View style={homeStyles.largeActions}>
            {largeActions.map(({ target, ...card }) => (
              <LargeActionCard key={target[0]} {...card} onPress={() => navigate(...target)} />
            ))}
          </View>
        )}
        {quickItems.length > 0 && (
          <QuickActionRow items={quickItems} hasVoiceButton={hasVoiceButton} />
        )}
        <MoreMenuGrid
          expanded={isMenuOpen && menuRows.length > 0}
          rows={menuRows}
          onPressItem={openMenuItem}
        />
        {showsNews && <NewArrivalsPreview />}
        <View style={homeStyles.bottom} />
      </ScrollView>
      {hasVoiceButton && <GlobalVoiceButton />}
    </PageContainer>
  )
}

/**
 * Read only while rendering, when the module has long run to its end, so it may stand below the
 * component. Its handler changes the store that isMenuOpen reads.
 */
const MORE: QuickActionItem = {
  id: 'more',
  title: '更多',
  icon: 'dots-horizontal',
  color: Colors.text.secondary,
  onPress: toggleMoreMenu,
}
