import { INPUT_FIELD_TOKENS } from '../inputs/tokens'

/** For a `SearchBar` that lies on a bar already: the field alone, as wide as what stands above and below it. */
export const toolbarSearchStyle = {
  marginHorizontal: -INPUT_FIELD_TOKENS.searchShellPaddingX,
  backgroundColor: 'transparent',
  shadowOpacity: 0,
  elevation: 0,
} as const
