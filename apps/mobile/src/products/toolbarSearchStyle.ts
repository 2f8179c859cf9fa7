import { INPUT_FIELD_TOKENS } from '../ui/inputs/tokens'

/** The search field alone, without the bar that it stands in elsewhere. */
export const toolbarSearchStyle = {
  marginHorizontal: -INPUT_FIELD_TOKENS.searchShellPaddingX,
  backgroundColor: 'transparent',
  shadowOpacity: 0,
  elevation: 0,
} as const
