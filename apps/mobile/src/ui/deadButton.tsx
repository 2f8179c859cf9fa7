import { StyleSheet } from 'react-native'
import { Colors } from './tokens'

/** How every main button looks while it can't be pressed. */
export const deadButtonStyles = StyleSheet.create({
  box: {
    borderWidth: 1,
    borderColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
    shadowOpacity: 0,
    elevation: 0,
  },
  label: { color: Colors.text.disabled },
})
