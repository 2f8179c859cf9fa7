import { StyleSheet, Text, type TextProps } from 'react-native'
import { useContentDensity } from './density/ContentDensityProvider'
import type { ContentDensity } from './density/density'
import { type TypeRole, typeRoleStyle } from './density/tables'
import { useTextStyleProbeRegistration } from './density/useTextStyleProbe'
import { fitTextStyle } from './textStyle'
import { APP_MAX_FONT_SIZE_MULTIPLIER, COMPACT_MAX_FONT_SIZE_MULTIPLIER, Colors } from './tokens'

export interface AppTextProps extends Omit<TextProps, 'role'> {
  readonly role: TypeRole
  readonly density?: ContentDensity | undefined
  /** Keeps the phone's sizes wherever it is drawn. */
  readonly compact?: boolean | undefined
}

/** Every text of the application: sized by its role and the density where it stands. */
export function AppText({
  role,
  density,
  compact = false,
  style,
  maxFontSizeMultiplier,
  ...textProps
}: AppTextProps) {
  const surrounding = useContentDensity()
  const drawnDensity = density ?? (compact ? 'compact' : surrounding)
  const roleStyle = typeRoleStyle(drawnDensity, role)
  const own = StyleSheet.flatten(style)
  const drawnStyle = [styles.text, roleStyle, own && fitTextStyle(own, roleStyle.fontSize)]
  const { children, testID } = textProps
  useTextStyleProbeRegistration({
    children,
    role,
    density: drawnDensity,
    style: drawnStyle,
    testID,
  })
  return (
    <Text
      {...textProps}
      maxFontSizeMultiplier={maxFontSizeMultiplier ?? fontCapOf(role)}
      style={drawnStyle}
    />
  )
}

function fontCapOf(role: TypeRole): number {
  const isTight = role === 'meta' || role === 'label'
  return isTight ? COMPACT_MAX_FONT_SIZE_MULTIPLIER : APP_MAX_FONT_SIZE_MULTIPLIER
}

const styles = StyleSheet.create({ text: { color: Colors.text.primary } })
