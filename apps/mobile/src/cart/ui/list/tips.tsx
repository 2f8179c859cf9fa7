/*
 * Draws small banners that stay until the user closes them. One general banner asks the
 * persisted-tip hook whether to show and closes through the same hook; two thin wrappers give it
 * their storage key, text and test ids. They pass their scene as the tip's id, so a tip closed in
 * one scene can still appear in another.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useTypeRoleStyle } from '../../../ui/density/useDensityTokens'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import type { BatchFillTipScene } from '../matrix/tipScenes'
import { usePersistedDismissibleTip } from './usePersistedDismissibleTip'

export interface DismissibleTipBannerProps {
  readonly storageKey: string
  /** Tips under one key are closed apart. */
  readonly tipId: string
  readonly message: string
  readonly logLabel: string
  readonly testIDPrefix: string
  readonly enabled?: boolean | undefined
}

/** Tells something once: whoever has closed it doesn't see it again on this device. */
export function DismissibleTipBanner({
  storageKey,
  tipId,
  message,
  logLabel,
  testIDPrefix,
  enabled = true,
}: DismissibleTipBannerProps) {
  const { visible, dismiss } = usePersistedDismissibleTip(storageKey, tipId, logLabel)
  // The button is as high as its text plus the padding above and below, and the text grows with
  // the density, so the extra touch area is worked out from the current line height.
  const { lineHeight } = useTypeRoleStyle('action')
  // Comes after the hooks, which have to run on every render. A disabled tip is hidden but not
  // closed: it appears once its list gets a first line.
  if (!enabled || !visible) return null
  return (
    <View testID={`${testIDPrefix}-banner`} style={styles.band}>
      <AppText role="meta" style={styles.message}>
        {message}
      </AppText>
      <TouchArea
        testID={`${testIDPrefix}-dismiss`}
        hitSlop={thumbSlop(lineHeight + 2 * Spacing.xxs)}
        onPress={dismiss}
        style={styles.button}
      >
        <AppText role="action" style={styles.label}>
          我知道了
        </AppText>
      </TouchArea>
    </View>
  )
}

/**
 * Changing this key would bring the tip back for everyone who has closed it.
 */
const SWIPE_DELETE_TIP_STORAGE_KEY = '@swipe_delete_tip_dismissed_v1'

/** `scene` names where the tip is shown. */
export function SwipeDeleteTipBanner({
  scene,
  enabled,
}: {
  readonly scene: string
  readonly enabled?: boolean | undefined
}) {
  return (
    <DismissibleTipBanner
      storageKey={SWIPE_DELETE_TIP_STORAGE_KEY}
      tipId={scene}
      message="左滑删除"
      logLabel="SwipeDeleteTip"
      testIDPrefix={`swipe-delete-tip-${scene}`}
      enabled={enabled}
    />
  )
}

/**
 * Must differ from the swipe tip's key, or closing one tip in a scene could close the other there.
 */
const COLUMN_HEADER_BATCH_FILL_TIP_STORAGE_KEY = '@column_header_batch_fill_tip_dismissed_v1'

export function ColumnHeaderBatchFillTipBanner({
  scene,
  enabled,
}: {
  readonly scene: BatchFillTipScene
  readonly enabled?: boolean | undefined
}) {
  return (
    <DismissibleTipBanner
      storageKey={COLUMN_HEADER_BATCH_FILL_TIP_STORAGE_KEY}
      tipId={scene}
      message="点击列名可批量修改"
      logLabel="ColumnHeaderBatchFillTip"
      testIDPrefix={`column-header-batch-fill-tip-${scene}`}
      enabled={enabled}
    />
  )
}

/**
 * Has to stand above the styles, which read it as soon as the module loads.
 */
const ACCENT = Colors.gradients.sales[0]

const styles = StyleSheet.create({
  band: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    marginBottom: Spacing.sm,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.sm,
    backgroundColor: Colors.border.warningBand,
  },
  message: { flex: 1, color: ACCENT, fontWeight: '500' },
  button: {
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.xxs,
    borderWidth: 1,
    borderColor: ACCENT,
    borderRadius: Radius.round,
  },
  label: { color: ACCENT },
})
