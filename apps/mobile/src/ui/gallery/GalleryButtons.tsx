/*
 * Turns a record of captions and callbacks into a wrapping row of buttons. The caption is also the
 * React key, which a record keeps unique, and buttons follow insertion order except that
 * integer-like captions would come first.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { Colors, Radius, Spacing } from '../tokens'

/** What can be opened or tried, by name. */
export function GalleryButtons(props: { readonly actions: Readonly<Record<string, () => void>> }) {
  return (
    <View style={styles.row}>
      {Object.entries(props.actions).map(([label, onPress]) => (
        <Pressable key={label} accessibilityRole="button" onPress={onPress} style={styles.button}>
          <AppText role="action" style={styles.text}>
            {label}
          </AppText>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * The minimum height of 44 keeps short captions easy to tap.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.sm },
  button: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.item,
    backgroundColor: Colors.primary.light,
  },
  text: { color: Colors.primary.main },
})
