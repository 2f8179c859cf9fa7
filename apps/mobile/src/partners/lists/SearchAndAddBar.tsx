import { PARTNER_SEARCH_FIELD, type SearchInputSource } from '@corvane/shared/recognition'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { blockedHint } from '../../ui/business/blockedHint'
import { SearchBar } from '../../ui/business/SearchBar'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { AppIcon } from '../../ui/icons/AppIcon'
import { INPUT_FIELD_TOKENS } from '../../ui/inputs/tokens'
import { Colors, Radius, Spacing } from '../../ui/tokens'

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
      {onAdd && <AddButton isBlocked={addButtonBlocked} onPress={onAdd} />}
    </View>
  )
}

function AddButton({
  isBlocked,
  onPress,
}: {
  readonly isBlocked: boolean
  readonly onPress: () => void
}) {
  const side = useChromeSize(INPUT_FIELD_TOKENS.searchActionSize)
  return (
    <PlatformPressable
      accessibilityLabel={isBlocked ? '新建（离线不可用）' : '新建'}
      {...(isBlocked && blockedHint)}
      onPress={onPress}
      style={[styles.add, { width: side, height: side }, isBlocked && styles.blocked]}
    >
      <AppIcon
        name="Plus"
        size={useChromeSize(22)}
        color={isBlocked ? Colors.text.disabled : Colors.text.onPrimary}
      />
    </PlatformPressable>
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
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    // As far from the edge as the search field, which has a rim of its own.
    marginRight: Spacing.sm,
    borderRadius: Radius.item,
    backgroundColor: Colors.primary.main,
  },
  blocked: { backgroundColor: Colors.interactive.disabled },
})
