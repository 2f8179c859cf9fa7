/** Properties of a control by which a screen reader adds the text to the control's name. */
export function spokenHint(text: string) {
  return { accessibilityHint: text }
}
