import { type RefObject, useLayoutEffect, useState } from 'react'

/** Moves the focus to the dialog in the element, so that the next key is for it, and back at its end. */
export function useTakenFocus(holder: RefObject<HTMLElement | null>): void {
  // Read before a field of the dialog takes the focus.
  const [opener] = useState(() => document.activeElement)
  useLayoutEffect(() => {
    const shown = holder.current
    const take = () => {
      if (shown?.contains(document.activeElement)) return
      shown?.querySelector<HTMLElement>('[role="dialog"]')?.focus()
    }
    take()
    // The animation library hides a view until it moves, and what is hidden can't take the focus.
    shown?.addEventListener('animationstart', take, { once: true })
    return () => {
      const { activeElement } = document
      returnFocus(opener, shown?.contains(activeElement) ? activeElement : null)
    }
  }, [holder, opener])
}

/** `left`: the control of the dialog that was used last. It keeps the focus while the dialog moves away. */
function returnFocus(opener: Element | null, left: Element | null): void {
  // The screen below can be reached again only after this drawing.
  setTimeout(() => {
    const isFree = [document.body, left].includes(document.activeElement)
    if (isFree && opener instanceof HTMLElement) opener.focus()
  })
}
