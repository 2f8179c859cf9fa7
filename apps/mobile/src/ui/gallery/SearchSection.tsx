/*
 * Shows the search field in its variants and a search bar with two buttons beside the field. All
 * fields go through Search, which holds the text that SearchInput needs from outside, so each
 * example can be typed into independently of the others.
 */
import { type ReactNode, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { AppIcon } from '../icons/AppIcon'
import { SearchInput, type SearchInputProps } from '../inputs/SearchInput'
import { inputFieldSharedStyles } from '../inputs/styles'
import { INPUT_FIELD_TOKENS } from '../inputs/tokens'
import { Colors, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'

export function SearchSection() {
  return (
    <>
      <GalleryCard title="搜索框">
        <Search placeholder="搜索货号、名称" />
        <Search text="黑色衬衫" />
        <Search
          leadingAccessory={<AppIcon name="ScanBarcode" size={18} color={Colors.icon.muted} />}
          placeholder="扫码"
        />
        <Search editable={false} placeholder="离线时不可搜索" />
      </GalleryCard>
      <GalleryCard title="搜索栏">
        <SearchShell />
      </GalleryCard>
    </>
  )
}

/**
 * Leaves out value and onChangeText because Search supplies both; an example passes its starting
 * content as text instead.
 */
type SearchExample = Partial<Omit<SearchInputProps, 'value' | 'onChangeText'>> & {
  readonly text?: string
}

/**
 * The text only seeds the state at the first render; changing the prop later leaves the typed
 * value alone. The spread comes first, so that the held value and its setter win over anything in
 * it.
 */
function Search({ text = '', ...search }: SearchExample) {
  const [value, setValue] = useState(text)
  return <SearchInput {...search} value={value} onChangeText={setValue} />
}

function SearchShell() {
  return (
    <View style={styles.shell}>
      <View style={styles.field}>
        <Search placeholder="搜索" />
      </View>
      <ShellAction label="筛选" style={inputFieldSharedStyles.searchActionGhostButton}>
        <AppIcon name="Filter" size={18} color={Colors.icon.muted} />
      </ShellAction>
      <ShellAction label="语音" style={inputFieldSharedStyles.searchActionPrimaryButton}>
        <AppIcon name="Voice" size={18} color={Colors.text.onPrimary} />
      </ShellAction>
    </View>
  )
}

/**
 * The children are bare icons without words, so the label is what a screen reader announces. The
 * passed style comes after the shared one and wins where both set the same property.
 */
function ShellAction(props: {
  readonly label: string
  readonly style: object
  readonly children: ReactNode
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={props.label}
      style={[inputFieldSharedStyles.searchActionButton, props.style]}
    >
      {props.children}
    </Pressable>
  )
}

/**
 * The negative margin lets the bar reach Spacing.lg past its parent's content on both sides, while
 * its own padding keeps the contents inside.
 */
const styles = StyleSheet.create({
  shell: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: INPUT_FIELD_TOKENS.searchShellHeight,
    gap: INPUT_FIELD_TOKENS.searchShellGap,
    paddingHorizontal: INPUT_FIELD_TOKENS.searchShellPaddingX,
    paddingVertical: INPUT_FIELD_TOKENS.searchShellPaddingY,
    marginHorizontal: -Spacing.lg,
  },
  field: { flex: 1 },
})
