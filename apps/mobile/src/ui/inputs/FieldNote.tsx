import { AppText, type AppTextProps } from '../AppText'
import { Colors } from '../tokens'
import { inputFieldSharedStyles } from './styles'

export interface FieldNoteProps extends Pick<AppTextProps, 'nativeID' | 'style'> {
  readonly children: string | null | undefined
  readonly isError?: boolean | undefined
}

/** Below a field: what is wrong with it, or how its value came about. */
export function FieldNote({ children, isError = false, nativeID, style }: FieldNoteProps) {
  if (!children) return null
  return (
    <AppText
      role="meta"
      nativeID={nativeID}
      accessibilityLiveRegion={isError ? 'polite' : 'none'}
      style={[inputFieldSharedStyles.helperText, !isError && CALM, style]}
    >
      {children}
    </AppText>
  )
}

const CALM = { color: Colors.text.tertiary } as const
