import { blockedHint } from '../business/blockedHint'
import { TouchArea } from '../containers/TouchArea'
import { AppIcon } from '../icons/AppIcon'
import { Colors } from '../tokens'
import { HEADER_ACTION_BUTTON_HIT_SLOP, headerActionButtonStyle } from './headerActionStyle'

export interface HeaderAddProductButtonProps {
  readonly onPress: () => void
  readonly testID?: string
  readonly accessibilityLabel?: string
  /** Grey, but a press still arrives: the screen answers it with the reason. */
  readonly blocked?: boolean
}

export function HeaderAddProductButton({
  accessibilityLabel = '加新品',
  blocked = false,
  ...button
}: HeaderAddProductButtonProps) {
  return (
    <TouchArea
      {...button}
      {...(blocked && blockedHint)}
      accessibilityLabel={blocked ? `${accessibilityLabel}（离线不可用）` : accessibilityLabel}
      hitSlop={HEADER_ACTION_BUTTON_HIT_SLOP}
      style={headerActionButtonStyle}
    >
      <AppIcon name="Plus" color={blocked ? Colors.text.disabled : Colors.error.main} />
    </TouchArea>
  )
}
