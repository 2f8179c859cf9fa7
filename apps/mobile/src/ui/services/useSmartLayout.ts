import { useEffect, useMemo, useRef, useState } from 'react'

/** Tells whether a field of the docked footer is being edited, so that the footer rides above the keyboard. */
export function useSmartLayout() {
  const [isFooterFocused, setFooterFocused] = useState(false)
  const blurFrame = useRef(0)
  const footerFocusProps = useMemo(
    () => ({
      onFocus: () => {
        cancelAnimationFrame(blurFrame.current)
        setFooterFocused(true)
      },
      // A frame later, so that going from one footer field to the next doesn't drop the footer.
      onBlur: () => {
        cancelAnimationFrame(blurFrame.current)
        blurFrame.current = requestAnimationFrame(() => setFooterFocused(false))
      },
    }),
    [],
  )
  useEffect(() => () => cancelAnimationFrame(blurFrame.current), [])
  return { isFooterFocused, footerFocusProps }
}
