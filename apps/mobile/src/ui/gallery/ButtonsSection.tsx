/*
 * Lays out the action and icon buttons in their sizes, variants and states, to be compared side by
 * side. The action buttons are built from the tables at the top, so a new entry there adds a
 * button without further code. Pressing one asks for an alert titled with the button's own text,
 * which tells which button answered.
 */
import { StyleSheet, View } from 'react-native'
import { showAlert } from '../../platform/alert'
import { ActionButton, type ActionButtonProps } from '../business/ActionButton'
import { IconButton } from '../business/IconButton'
import { Colors, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'

/**
 * Each size draws a row of all variants, 3 times 5 or 15 buttons. `as const` keeps the literal
 * types, which the props of the buttons can then check.
 */
const VARIANTS = ['primary', 'secondary', 'danger', 'ghost', 'outline'] as const
const SIZES = ['small', 'medium', 'large'] as const

const FULL_WIDTH = '整行'

/**
 * Picked from the real props, so renaming one of them there breaks the build here. The table's
 * keys serve as label, React key and alert title.
 */
type State = Pick<ActionButtonProps, 'disabled' | 'blocked' | 'loading'>
const STATES: Readonly<Record<string, State>> = {
  正常: {},
  停用: { disabled: true },
  受阻: { blocked: true },
  忙碌: { loading: true },
}

export function ButtonsSection() {
  return (
    <>
      <GalleryCard title="操作按钮">
        {SIZES.map((size) => (
          <View key={size} style={styles.wrap}>
            {VARIANTS.map((variant) => (
              <ActionButton key={variant} size={size} variant={variant} onPress={say(variant)}>
                {variant}
              </ActionButton>
            ))}
          </View>
        ))}
        <View style={styles.wrap}>
          {Object.entries(STATES).map(([label, state]) => (
            <ActionButton key={label} size="medium" {...state} onPress={say(label)}>
              {label}
            </ActionButton>
          ))}
        </View>
        <ActionButton fullWidth onPress={say(FULL_WIDTH)}>
          {FULL_WIDTH}
        </ActionButton>
      </GalleryCard>
      <GalleryCard title="图标按钮">
        <View style={styles.wrap}>
          {SIZES.map((size) => (
            <IconButton key={size} size={size} icon="Camera" accessibilityLabel={size} />
          ))}
          <IconButton icon="Filter" label="筛选" />
          <IconButton icon="Filter" label="筛选中" active />
          <IconButton icon="Printer" accessibilityLabel="打印" variant="primary" />
          <IconButton icon="Delete" accessibilityLabel="删除" variant="danger" />
        </View>
        <View style={styles.wrap}>
          <IconButton icon="Filter" label="停用" disabled />
          <IconButton icon="Delete" accessibilityLabel="删除" variant="danger" disabled />
          <IconButton
            icon="Camera"
            accessibilityLabel="拍照"
            color={Colors.primary.main}
            disabled
          />
        </View>
      </GalleryCard>
    </>
  )
}

/**
 * Returns the handler instead of showing anything: `say('primary')` runs during render, the alert
 * waits for the press. Calling `showAlert` directly in `onPress={...}` would fire on every render.
 */
function say(what: string) {
  return () => showAlert({ title: what })
}

const styles = StyleSheet.create({
  wrap: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: Spacing.md },
})
