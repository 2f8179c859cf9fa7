import { PARTNER_SEARCH_FIELD, type SearchInputSource } from '@corvane/shared/recognition'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { SearchBar } from '../../ui/business/SearchBar'
import { ToolbarAddButton } from '../../ui/filters/ToolbarAddButton'
import { Colors, Spacing } from '../../ui/tokens'

export interface SearchAndAddBarProps {
  readonly searchInputId: string
  readonly searchText: string
  readonly onSearchTextChange: (text: string) => void
  readonly onInputSourceChange: (source: SearchInputSource) => void
  readonly placeholder?: string | undefined
  readonly voiceFeedbackLabel: string
  /** Without it there is no button to add one. */
  readonly onAdd?: (() => void) | undefined
  /** Grey, but a press still arrives: it is answered with the reason. */
  readonly addButtonBlocked?: boolean | undefined
  readonly containerStyle?: StyleProp<ViewStyle>
  readonly footerFocusProps?: { readonly onFocus: () => void; readonly onBlur: () => void }
}

export function SearchAndAddBar({
  searchInputId,
  searchText,
  onSearchTextChange,
  onInputSourceChange,
  placeholder = '搜索...',
  voiceFeedbackLabel,
  onAdd,
  addButtonBlocked = false,
  containerStyle,
  footerFocusProps,
}: SearchAndAddBarProps) {
  return (
    <View style={[styles.row, containerStyle]}>
      <SearchBar
        hideCamera
        toolbarShell
        inputId={searchInputId}
        searchText={searchText}
        onSearchTextChange={onSearchTextChange}
        onInputSourceChange={onInputSourceChange}
        placeholder={placeholder}
        voiceFeedbackLabel={voiceFeedbackLabel}
        voicePurposeId={PARTNER_SEARCH_FIELD}
        containerStyle={styles.search}
        {...footerFocusProps}
      />
      {onAdd && (
        <ToolbarAddButton
          label="新建"
          isBlocked={addButtonBlocked}
          onPress={onAdd}
          style={styles.add}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    backgroundColor: Colors.background.primary,
  },
  // It lies on the bar already.
  search: { flex: 1, minWidth: 0, shadowOpacity: 0, elevation: 0 },
  // As far from the edge as the search field, which has a rim of its own.
  add: { marginRight: Spacing.sm },
})
