import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { OverlayLayerProps, ScreenLayerProps } from './overlayLayers'

export function ScreenLayer({ isCovered, children }: ScreenLayerProps) {
  return (
    <div inert={isCovered} style={{ display: 'contents' }}>
      {children}
    </div>
  )
}

/** Takes the focus, so that the next key is for the overlay, and gives it back at its end. */
export function OverlayLayer({ isCovered, animationType, children }: OverlayLayerProps) {
  const layer = useRef<HTMLDivElement>(null)
  // Read before a field of the overlay takes the focus.
  const [opener] = useState(() => document.activeElement)
  useLayoutEffect(() => {
    if (layer.current) enter(layer.current, animationType)
  }, [animationType])
  useEffect(() => {
    const shown = layer.current
    if (!shown?.contains(document.activeElement)) {
      shown?.querySelector<HTMLElement>('[role="dialog"]')?.focus()
    }
    return () => returnFocus(opener)
  }, [opener])
  return (
    <div ref={layer} inert={isCovered} style={LAYER}>
      {children}
    </div>
  )
}

/** By the browser: the animation library hides a view until it moves, and what is hidden can't take the focus. */
function enter(layer: HTMLElement, animationType: OverlayLayerProps['animationType']): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  if (animationType === 'fade') layer.animate({ opacity: [0, 1] }, 180)
  if (animationType === 'slide') layer.animate({ translate: ['0 100%', '0 0'] }, 220)
}

function returnFocus(opener: Element | null): void {
  // The screen below can be reached again only after this drawing.
  setTimeout(() => {
    const isFree = document.activeElement === document.body
    if (isFree && opener instanceof HTMLElement) opener.focus()
  })
}

const LAYER: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'flex',
  flexDirection: 'column',
}
