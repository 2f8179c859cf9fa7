import { StyleSheet } from 'react-native'
import { Colors, Radius, Spacing } from '../tokens'

export const settlementValueStyles = StyleSheet.create({
  gridCell: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    alignItems: 'center',
    gap: Spacing.xs,
  },
  cellLabel: { fontWeight: '500', color: Colors.text.secondary, textAlign: 'center' },
  valueSlot: { width: '100%', minWidth: 0, flexShrink: 1, justifyContent: 'center' },
  measurementProbe: { fontVariant: ['tabular-nums'] },
  cellValue: {
    width: '100%',
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
    textAlign: 'center',
    textAlignVertical: 'center',
    includeFontPadding: false,
  },
  inputWrap: {
    width: '100%',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: Colors.border.default,
    borderRadius: Radius.small,
  },
  inputContainer: { width: '100%', height: '100%' },
})
