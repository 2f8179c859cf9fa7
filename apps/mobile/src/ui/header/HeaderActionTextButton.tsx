import { AppText } from '../AppText'
import { TouchArea } from '../containers/TouchArea'
import { Colors } from '../tokens'
import { HEADER_ACTION_BUTTON_HIT_SLOP, headerActionButtonStyle } from './headerActionStyle'

export interface HeaderActionTextButtonProps {
  readonly label: string
  readonly onPress: () => void
  readonly testID?: string
  readonly disabled?: boolean
}

export function HeaderActionTextButton({ label, ...button }: HeaderActionTextButtonProps) {
  return (
    <TouchArea
      {...button}
      accessibilityLabel={label}
      hitSlop={HEADER_ACTION_BUTTON_HIT_SLOP}
      style={headerActionButtonStyle}
    >
      <AppText role="action" numberOfLines={1} style={{ color: Colors.primary.main }}>
        {label}
      </AppText>
    </TouchArea>
  )
}
