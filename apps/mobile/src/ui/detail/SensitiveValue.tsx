/*
 * Shows a value or its mask, depending on a right of the user. The answer of usePermission goes
 * both to the formatter, for the text, and to the choice of style.
 */
import { formatSensitiveValue, type Permission, type SensitiveKind } from '@corvane/shared/records'
import type { StyleProp, TextStyle } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { AppText, type AppTextProps } from '../AppText'

export interface SensitiveValueProps
  extends Pick<
    AppTextProps,
    'adjustsFontSizeToFit' | 'minimumFontScale' | 'numberOfLines' | 'testID'
  > {
  /** Whoever lacks this right sees the mask. */
  readonly permission: Permission
  readonly kind: SensitiveKind
  readonly value: number | string | null | undefined
  readonly mask?: string | undefined
  readonly style?: StyleProp<TextStyle>
  readonly maskStyle?: StyleProp<TextStyle>
}

/**
 * The remaining text props are spread first, so they cannot replace role or style. The maskStyle
 * is laid over the normal style only when the right is missing.
 */
export function SensitiveValue({
  permission,
  kind,
  value,
  mask,
  style,
  maskStyle,
  ...text
}: SensitiveValueProps) {
  const allowed = usePermission(permission)
  return (
    <AppText {...text} role="body" style={allowed ? style : [style, maskStyle]}>
      {formatSensitiveValue({ kind, allowed, value, mask })}
    </AppText>
  )
}
