/*
 * Draws the home screen's quick actions side by side, each an icon on a tinted tile with its
 * title. One item may carry a special id; it is wrapped in an anchor that marks where the voice
 * button rests. If that button is shown, the row also keeps its end free for it.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import {
  GLOBAL_VOICE_BUTTON_SIZE,
  HOME_VOICE_FAB_REST_ANCHOR_ID,
  HOME_VOICE_FAB_REST_GAP,
} from '../../voice/button/placement'
import { VoiceFabHomeRestAnchor } from '../../voice/button/VoiceFabHomeRestAnchor'

export interface QuickActionItem {
  /**
   * Serves as the React key, so it must be unique in the row, and decides whether the item is
   * wrapped in the anchor.
   */
  readonly id: string
  readonly title: string
  readonly icon: string
  /** "#RRGGBB": its tints are made by adding an alpha. */
  readonly color: string
  readonly onPress: () => void
}

interface QuickActionRowProps {
  readonly items: readonly QuickActionItem[]
  /** Leaves the end of the row to the voice button. */
  readonly hasVoiceButton: boolean
}

/**
 * The anchor and the free space are independent: the assistant's entry is wrapped whenever it is
 * there, but the padding comes only with the voice button.
 */
export function QuickActionRow({ items, hasVoiceButton }: QuickActionRowProps) {
  return (
    <View style={[styles.row, hasVoiceButton && styles.withVoiceButton]}>
      {items.map((item) =>
        item.id === HOME_VOICE_FAB_REST_ANCHOR_ID ? (
          <VoiceFabHomeRestAnchor key={item.id} style={styles.anchor}>
            <QuickActionButton {...item} />
          </VoiceFabHomeRestAnchor>
        ) : (
          <QuickActionButton key={item.id} {...item} />
        ),
      )}
    </View>
  )
}

/**
 * The two digits added to the colour are its alpha in hex: 18 is 24 of 255, about 9%, for the
 * tile, and 20 is 32 of 255, about 13%, for the ripple. So '#336699' gives '#33669918'.
 */
function QuickActionButton({ title, icon, color, onPress }: QuickActionItem) {
  return (
    <PlatformPressable
      accessibilityRole="button"
      accessibilityLabel={title}
      rippleColor={`${color}20`}
      onPress={onPress}
      style={styles.button}
    >
      <View style={[styles.tile, { backgroundColor: `${color}18` }]}>
        <AppIcon name={icon} size={20} color={color} />
      </View>
      <AppText role="label" numberOfLines={1} style={styles.title}>
        {title}
      </AppText>
    </PlatformPressable>
  )
}

/**
 * The anchor repeats flex: 1 and is a row itself, so the button inside it gets the same width as
 * its unwrapped neighbours.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-evenly' },
  withVoiceButton: { paddingRight: GLOBAL_VOICE_BUTTON_SIZE.width + HOME_VOICE_FAB_REST_GAP },
  anchor: { flex: 1, flexDirection: 'row' },
  button: { flex: 1, alignItems: 'center', gap: Spacing.xs, paddingVertical: Spacing.xs },
  tile: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.card,
  },
  title: { color: Colors.text.secondary, fontWeight: '500', textAlign: 'center' },
})
