/*
 * Covers the main screen while the gate after sign-in is pending, and shows one of two cards:
 * progress, or a failure with a way to retry or sign out. The gate decides whether the overlay is
 * there, the synchronisation store which card it holds. Nothing here closes it directly: a retry
 * changes the store and a sign-out the session, and the overlay follows.
 */
import { formatQuantityDisplay } from '@corvane/shared/money'
import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { recordSessionDiagnostic } from '../../log/sessionDiagnostics'
import { usePostLoginSyncGate } from '../../services/session/syncGate'
import { useAppSession } from '../../services/session/useAppSession'
import { localizeSyncErrorMessage } from '../../services/sync/requests/syncErrorMessage'
import { useSyncStore } from '../../services/sync/requests/syncStore'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { AppOverlayModal } from '../../ui/services/AppOverlayModal'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import { useActiveStackScreen } from '../navigation/useActiveStackScreen'

export const POST_LOGIN_SYNC_OVERLAY_TITLE = '数据正在同步'
export const POST_LOGIN_SYNC_OVERLAY_SUBTITLE = '完成后可进行操作'
export const POST_LOGIN_SYNC_STALLED_TITLE = '数据同步未完成'
export const POST_LOGIN_SYNC_STALLED_SUBTITLE = '首次同步需要联网完成，请检查网络后重试'
export const POST_LOGIN_SYNC_STALLED_RETRY_LABEL = '重试'
export const POST_LOGIN_SYNC_STALLED_LOGOUT_LABEL = '退出登录'

/** Lies over the application until the device has the shop's records. Back doesn't close it. */
export function PostLoginSyncOverlay() {
  const activeScreen = useActiveStackScreen()
  const pending = usePostLoginSyncGate((gate) => gate.pending)
  const runtimeStatus = useSyncStore((state) => state.runtimeStatus)
  const queuedRequestCount = useSyncStore((state) => state.queuedRequestCount)
  // On another screen than the main one the overlay stays hidden, though the gate may still be
  // pending.
  const visible = activeScreen === 'Main' && pending
  // A request that waits in the queue counts as progress: not running with 1 queued still shows
  // the spinner, not running with 0 shows the buttons.
  const isStalled = runtimeStatus !== 'running' && queuedRequestCount === 0

  useEffect(() => {
    // Recorded at the first render and at each change, with the values that visibility and card
    // are derived from, so that a record tells why the overlay was or wasn't there.
    const state = { visible, activeScreen, pending, runtimeStatus, queuedRequestCount }
    recordSessionDiagnostic('sync.overlay_state', state)
  }, [visible, activeScreen, pending, runtimeStatus, queuedRequestCount])

  return (
    <AppOverlayModal visible={visible}>
      <View testID="post-login-sync-overlay" style={styles.scrim}>
        <View style={styles.card}>{isStalled ? <StalledSync /> : <RunningSync />}</View>
      </View>
    </AppOverlayModal>
  )
}

function RunningSync() {
  // Read here rather than in the overlay, so a growing count draws only this card again. Until the
  // first rows have arrived, the line with the count is left out.
  const downloadedRows = useSyncStore((state) => state.downloadedRows)
  return (
    <>
      <ActivityIndicator size="large" color={Colors.primary.main} />
      <AppText role="title">{POST_LOGIN_SYNC_OVERLAY_TITLE}</AppText>
      <AppText role="body" style={styles.body}>
        {POST_LOGIN_SYNC_OVERLAY_SUBTITLE}
      </AppText>
      {downloadedRows > 0 && (
        <AppText role="body" style={styles.body}>
          {`已下载 ${formatQuantityDisplay(downloadedRows, { grouping: true })} 条`}
        </AppText>
      )}
    </>
  )
}

function StalledSync() {
  const { logout } = useAppSession()
  // A known error is put into the user's language; without one, the card falls back to the advice
  // to check the network.
  const lastError = useSyncStore((state) => state.lastError)
  const requestSync = useSyncStore((state) => state.requestSync)
  // Lives as long as this card: when a synchronisation starts, the spinner takes its place and the
  // flag is gone.
  const [isLeaving, setLeaving] = useState(false)

  // As soon as the store reports a running or queued synchronisation, the overlay changes to the
  // spinner by itself.
  const retry = () => {
    // The store keeps the reason of a failure, which is drawn here.
    requestSync('post_login').catch(() => {})
  }
  // While the sign-out is under way the retry is disabled, so no new synchronisation is asked for
  // from here. If the card is still there afterwards, both buttons can be used again.
  const leave = async () => {
    setLeaving(true)
    await logout()
    setLeaving(false)
  }

  return (
    <>
      <AppText role="title">{POST_LOGIN_SYNC_STALLED_TITLE}</AppText>
      <AppText role="body" style={styles.body} testID="post-login-sync-overlay-error">
        {lastError ? localizeSyncErrorMessage(lastError) : POST_LOGIN_SYNC_STALLED_SUBTITLE}
      </AppText>
      <View style={styles.buttons}>
        <ActionButton
          fullWidth
          onPress={retry}
          disabled={isLeaving}
          testID="post-login-sync-overlay-retry"
        >
          {POST_LOGIN_SYNC_STALLED_RETRY_LABEL}
        </ActionButton>
        <ActionButton
          fullWidth
          variant="ghost"
          textStyle={styles.quiet}
          onPress={leave}
          loading={isLeaving}
          testID="post-login-sync-overlay-logout"
        >
          {POST_LOGIN_SYNC_STALLED_LOGOUT_LABEL}
        </ActionButton>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  scrim: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.xxl,
    backgroundColor: Colors.overlay.modal,
  },
  card: {
    width: '100%',
    maxWidth: 320,
    alignItems: 'center',
    gap: Spacing.md,
    paddingVertical: Spacing.xxl,
    paddingHorizontal: Spacing.xl,
    borderRadius: Radius.card,
    backgroundColor: Colors.surface.primary,
    ...Shadows.elevated,
  },
  body: { textAlign: 'center', color: Colors.text.secondary },
  quiet: { color: Colors.text.secondary },
  buttons: { alignSelf: 'stretch', gap: Spacing.sm, marginTop: Spacing.sm },
})
