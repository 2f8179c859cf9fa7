import { IconButton } from '../../ui/business/IconButton'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { INPUT_FIELD_TOKENS } from '../../ui/inputs/tokens'

interface FieldButtonProps {
  readonly icon: string
  readonly accessibilityLabel: string
  readonly disabled?: boolean
  readonly onPress: () => void
}

/** Stands beside a field of the form, as high as it, and fills it. */
export function FieldButton(button: FieldButtonProps) {
  const side = useChromeSize(INPUT_FIELD_TOKENS.minHeight)
  return (
    <IconButton
      {...button}
      style={{
        minWidth: side,
        minHeight: side,
        alignSelf: 'center',
        borderRadius: INPUT_FIELD_TOKENS.formRadius,
      }}
    />
  )
}
