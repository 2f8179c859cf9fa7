/** What a thumb needs each way. */
const TOUCH_SIZE = 44

/** The touch margin of a control that looks smaller than that. */
export function thumbSlop(height: number, width = TOUCH_SIZE) {
  const vertical = Math.max(0, (TOUCH_SIZE - height) / 2)
  const horizontal = Math.max(0, (TOUCH_SIZE - width) / 2)
  return { top: vertical, bottom: vertical, left: horizontal, right: horizontal }
}
