import { StyleSheet } from 'react-native'
import { ActionButton, type ActionButtonProps } from '../../ui/business/ActionButton'
import { Colors } from '../../ui/tokens'

interface PlainDangerButtonProps
  extends Pick<ActionButtonProps, 'disabled' | 'loading' | 'onPress'> {
  readonly label: string
}

/** The way out at the end of a page: red letters alone, since nobody should take it in passing. */
export function PlainDangerButton({ label, ...button }: PlainDangerButtonProps) {
  return (
    <ActionButton
      {...button}
      fullWidth
      variant="secondary"
      style={styles.button}
      textStyle={styles.text}
    >
      {label}
    </ActionButton>
  )
}

const styles = StyleSheet.create({
  button: { borderWidth: 0, backgroundColor: Colors.background.primary },
  text: { color: Colors.danger },
})
