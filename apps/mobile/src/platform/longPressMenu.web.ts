import type { holdOffLongPressMenu as onDevices } from './longPressMenu'

const ANSWERS = ['contextmenu', 'selectstart'] as const

/** A menu that opens under the finger takes the touch away, and with it the end of the sentence. */
export const holdOffLongPressMenu: typeof onDevices = () => {
  const prevent = (event: Event) => event.preventDefault()
  for (const answer of ANSWERS) document.addEventListener(answer, prevent, true)
  return () => {
    for (const answer of ANSWERS) document.removeEventListener(answer, prevent, true)
  }
}
