/**
 * Properties of a text that heads what follows it. Screen readers go from heading to heading: 1 is the title of the
 * screen, 2 a card, a panel or a dialog of it.
 */
export function heading(level: 1 | 2) {
  return { accessibilityRole: 'header', 'aria-level': level } as const
}
