import { type CSSProperties, useLayoutEffect, useRef } from 'react'
import type { OverlayLayerProps, ScreenLayerProps } from './overlayLayers'
import { useTakenFocus } from './useTakenFocus'

export function ScreenLayer({ isCovered, children }: ScreenLayerProps) {
  return (
    <div inert={isCovered} style={{ display: 'contents' }}>
      {children}
    </div>
  )
}

export function OverlayLayer({ isCovered, animationType, children }: OverlayLayerProps) {
  const layer = useRef<HTMLDivElement>(null)
  useTakenFocus(layer)
  useLayoutEffect(() => {
    if (layer.current) enter(layer.current, animationType)
  }, [animationType])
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

const LAYER: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'flex',
  flexDirection: 'column',
}
