/*
 * Draws a card about the sync, with a button that starts one by hand. Connection, sync status and
 * unsent work come from three separate hooks and go into `describeSyncState` as one object, so a
 * change in one of them draws the card anew. The button's press either starts a background sync or
 * explains why none can start.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { createLogger } from '../../log/logger'
import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { syncInBackground } from '../../services/sync/requests/syncInBackground'
import { useSyncStatus } from '../../services/sync/requests/syncStore'
import { useHasUnsentWork } from '../../services/sync/requests/useHasUnsentWork'
import { useGlobalTransientToastStore } from '../../services/toastStore'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { spokenHint } from '../../ui/containers/spokenHint'
import { DetailCard } from '../../ui/detail/DetailCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'
import { describeSyncState } from './syncState'

/**
 * Has no entry for 'busy': the card tests for that tone first and draws a spinner, so this table
 * is never asked for it. A new tone needs a look here.
 */
const LOOKS = {
  good: { icon: 'Check', color: Colors.secondary.dark },
  waiting: { icon: 'CloudOff', color: Colors.text.secondary },
  failed: { icon: 'Alert', color: Colors.danger },
} as const

const logger = createLogger('Home')

/**
 * Made once for the module, not at each render.
 */
const offlineHint = spokenHint('当前不可同步，点击查看原因')

/**
 * Reads the store through `getState`, since this runs in a press handler and not in a render,
 * where a hook could be used.
 */
function sayOffline(): void {
  useGlobalTransientToastStore.getState().show('当前离线，联网后自动同步')
}

/**
 * The press handler tests the connection itself: offline it shows the toast and requests nothing,
 * online it passes 'manual' and this screen's logger on.
 */
export function SyncCard() {
  const isOffline = useIsDeviceOffline()
  const status = useSyncStatus()
  const hasUnsentWork = useHasUnsentWork()
  const { tone, title, detail } = describeSyncState({ isOffline, hasUnsentWork, ...status })
  return (
    <DetailCard>
      <View style={styles.row}>
        {tone === 'busy' ? (
          <ActivityIndicator color={Colors.primary.main} />
        ) : (
          <AppIcon name={LOOKS[tone].icon} color={LOOKS[tone].color} />
        )}
        <View aria-live="polite" style={styles.words}>
          <AppText role="title" style={styles.title}>
            {title}
          </AppText>
          <AppText role="body" style={styles.detail}>
            {detail}
          </AppText>
        </View>
        <ActionButton
          variant="outline"
          size="small"
          disabled={tone === 'busy'}
          blocked={isOffline}
          blockedHint={offlineHint}
          onPress={() => (isOffline ? sayOffline() : syncInBackground('manual', logger))}
        >
          立即同步
        </ActionButton>
      </View>
    </DetailCard>
  )
}

/**
 * `words` fills what the mark and the button leave, so long details wrap instead of pushing the
 * button out.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  words: { flex: 1, gap: Spacing.xxs },
  title: { fontWeight: '600' },
  detail: { color: Colors.text.secondary },
})
