import { useCallback, useMemo, useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'

/** The height of the view that takes `handleLayout`. Changes below a point are noise. */
export function useLayoutHeight() {
  const [height, setHeight] = useState(0)
  const handleLayout = useCallback((event: LayoutChangeEvent) => {
    const next = event.nativeEvent.layout.height
    setHeight((held) => (Math.abs(next - held) >= 1 ? next : held))
  }, [])
  return { height, handleLayout }
}

/** For a view that rests on the keyboard while the footer below it stays behind. */
export function useStickyKeyboardFooter() {
  const { height: footerHeight, handleLayout: handleFooterLayout } = useLayoutHeight()
  const stickyFooterOffset = useMemo(() => ({ closed: 0, opened: footerHeight }), [footerHeight])
  return { footerHeight, handleFooterLayout, stickyFooterOffset }
}
