/** A browser moves the focus when the press begins: what hangs on the field would jump away from the finger. */
export const keepFocus = {
  onMouseDown: (press: { preventDefault(): void }) => press.preventDefault(),
}
