/*
 * Shows a dialog in which one parent location, or none, is picked as from a group of radio
 * buttons. The choices are drawn in the order given and their depth sets only the indent, so they
 * read as a tree only if the caller puts children after their parent. No state is kept here: a
 * press reports an id through onChoose, and the caller passes back chosenId and decides when to
 * close.
 */
import { Pressable, StyleSheet } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { KeyboardSafeDialog } from '../../../ui/dialogs/KeyboardSafeDialog'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../../ui/tokens'
import type { PlacedLocation } from './locations'

export interface LocationParentDialogProps {
  readonly visible: boolean
  readonly choices: readonly PlacedLocation<{ readonly id: string; readonly name: string }>[]
  /**
   * Null stands for no parent and ticks the first row. An id that isn't among the choices ticks no
   * row.
   */
  readonly chosenId: string | null
  readonly onChoose: (id: string | null) => void
  readonly onClose: () => void
}

export function LocationParentDialog({
  visible,
  choices,
  chosenId,
  onChoose,
  onClose,
}: LocationParentDialogProps) {
  return (
    <KeyboardSafeDialog visible={visible} title="选择上级库位" onDismiss={onClose}>
      <Choice name="无" depth={0} isChosen={chosenId === null} onPress={() => onChoose(null)} />
      {choices.map(({ location: { id, name }, depth }) => (
        <Choice
          key={id}
          name={name}
          depth={depth}
          isChosen={id === chosenId}
          onPress={() => onChoose(id)}
        />
      ))}
    </KeyboardSafeDialog>
  )
}

interface ChoiceProps {
  readonly name: string
  readonly depth: number
  readonly isChosen: boolean
  readonly onPress: () => void
}

/**
 * The indent grows by one Spacing.xl for each level: depth 0 starts at the edge, depth 2 at twice
 * that step. The row 无 uses depth 0 and so lines up with the top locations.
 */
function Choice({ name, depth, isChosen, onPress }: ChoiceProps) {
  return (
    <Pressable
      role="radio"
      aria-checked={isChosen}
      onPress={onPress}
      style={({ pressed }) => [
        styles.choice,
        { paddingLeft: depth * Spacing.xl },
        pressed && styles.pressed,
      ]}
    >
      <AppText role="body" numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
      {isChosen && <AppIcon name="CheckSingle" size={20} color={Colors.primary.main} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  choice: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  pressed: { opacity: 0.7 },
  name: { flex: 1 },
})
