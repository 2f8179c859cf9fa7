import type { TypeRole } from '../density/tables'
import { useTypeRoleStyle } from '../density/useDensityTokens'
import { FittingText, type FittingTextProps } from './FittingText'

interface FigureTextProps extends Pick<FittingTextProps, 'children' | 'style'> {
  readonly role: TypeRole
}

const SMALLEST_SCALE = 0.6

/** An amount in the size of its role: where there is no room it rather becomes small than loses its last digits. */
export function FigureText({ role, ...text }: FigureTextProps) {
  const { fontSize } = useTypeRoleStyle(role)
  return (
    <FittingText
      {...text}
      hugsText
      adjustsFontSizeToFit
      maxFontSize={fontSize}
      minFontSize={fontSize * SMALLEST_SCALE}
    />
  )
}
