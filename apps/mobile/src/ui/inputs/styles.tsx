/*
 * Gathers the look of text inputs in three settings: fields in a form, fields in a dialog, and a
 * search bar with its action buttons. Most measures come from the shared input tokens, so changing
 * one token moves each style here that reads it.
 */
import { StyleSheet } from 'react-native'
import { Colors } from '../tokens'
import { Typography } from '../typography'
import { INPUT_FIELD_TOKENS as tokens } from './tokens'

/**
 * Container and outline of a dialog field share one least height, so the two agree. The search row
 * centres its children, but the input's container stretches to the row's height and centres the
 * text itself. Android adds room above and below glyphs, which includeFontPadding turns off so
 * that the text sits in the middle. In searchActionLabel the weight must follow the spread, or the
 * weight of the typography could win.
 */
export const inputFieldSharedStyles = StyleSheet.create({
  formContainer: {
    backgroundColor: Colors.background.primary,
    marginBottom: tokens.formGap,
  },
  formOutline: { borderRadius: tokens.formRadius, minHeight: tokens.minHeight },

  dialogWrapper: { marginBottom: tokens.dialogGap },
  dialogLabel: { color: Colors.text.secondary, marginBottom: tokens.labelGap },
  dialogInputContainer: { minHeight: tokens.compactHeight },
  dialogInputOutline: { borderRadius: tokens.dialogRadius, minHeight: tokens.compactHeight },
  helperText: { color: Colors.danger, marginTop: tokens.helperGap },

  searchWrapper: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: tokens.searchShellGap,
    height: tokens.compactHeight,
    maxHeight: tokens.compactHeight,
    paddingHorizontal: tokens.horizontalPadding,
    borderWidth: 0,
    borderColor: 'transparent',
    borderRadius: tokens.searchRadius,
    backgroundColor: Colors.background.tertiary,
  },
  searchInputContainer: {
    flex: 1,
    minHeight: 0,
    alignSelf: 'stretch',
    justifyContent: 'center',
  },
  searchInput: {
    minHeight: 20,
    paddingVertical: 0,
    includeFontPadding: false,
    textAlignVertical: 'center',
    color: Colors.text.primary,
  },
  searchActionButton: {
    width: tokens.searchActionSize,
    minWidth: tokens.searchActionSize,
    height: tokens.searchActionSize,
    minHeight: tokens.searchActionSize,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: tokens.searchRadius,
  },
  searchActionGhostButton: {
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.light,
    backgroundColor: Colors.background.tertiary,
  },
  searchActionPrimaryButton: { backgroundColor: Colors.primary.main },
  searchActionLabel: { ...Typography.labelSmall, fontWeight: '600' },
})
