/** How large a dialog may be, so that its title, fields and buttons stay above the keyboard. */

export type DialogPlacement = 'center' | 'top' | 'bottom'

export interface DialogSurroundings {
  readonly window: { readonly width: number; readonly height: number }
  readonly insets: { readonly top: number; readonly bottom: number }
  readonly keyboardHeight: number
}

export interface DialogPosition {
  readonly placement?: DialogPlacement
  readonly topOffset?: number
  readonly bottomOffset?: number
}

const SIDE_MARGINS = 48
const MAX_WIDTH = 420
/** Below this nothing could be used: the dialog rather reaches behind the keyboard. */
const MIN_HEIGHT = 160

export function computeKeyboardSafeDialogMetrics(
  { window, insets, keyboardHeight }: DialogSurroundings,
  { placement = 'center', topOffset = 0, bottomOffset = 0 }: DialogPosition = {},
) {
  const reserved =
    placement === 'bottom'
      ? bottomOffset + keyboardHeight + 24
      : insets.top + insets.bottom + keyboardHeight + topOffset + 40
  return {
    dialogWidth: Math.min(window.width - SIDE_MARGINS, MAX_WIDTH),
    dialogMaxHeight: Math.max(MIN_HEIGHT, window.height - reserved),
  }
}
