/*
 * Draws a dialog field in the larger size of the account forms, with an optional text button at
 * the end of the label's line. The button is laid over the top right corner, so the field keeps
 * its full width and layout whether or not there is an action.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { DialogField, type DialogFieldProps } from '../../ui/dialogs/fields'
import { Colors } from '../../ui/tokens'

interface AccountFieldProps extends DialogFieldProps {
  /** Stands at the end of the label's line. */
  readonly action?: FieldAction | undefined
}

interface FieldAction {
  readonly label: string
  readonly onPress: () => void
  readonly disabled?: boolean | undefined
}

/**
 * The caller's properties are spread last, so they win over the size and style set here.
 */
export function AccountField({ action, ...field }: AccountFieldProps) {
  return (
    <View>
      <DialogField dense={false} inputContainerStyle={styles.input} {...field} />
      {action && (
        <TouchArea
          disabled={action.disabled}
          hitSlop={HIT_SLOP}
          onPress={action.onPress}
          style={styles.action}
        >
          <AppText
            role="formLabel"
            style={{ color: action.disabled ? Colors.text.tertiary : Colors.primary.main }}
          >
            {action.label}
          </AppText>
        </TouchArea>
      )}
    </View>
  )
}

/**
 * The label is small, so its touch area is enlarged, but less towards the bottom, where the input
 * begins.
 */
const HIT_SLOP = { top: 16, bottom: 8, left: 12, right: 12 } as const

const styles = StyleSheet.create({
  input: { minHeight: 48 },
  action: { position: 'absolute', top: 0, right: 0 },
})
