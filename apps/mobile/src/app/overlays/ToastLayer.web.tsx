import { type CSSProperties, useLayoutEffect, useRef } from 'react'
import { Spacing } from '../../ui/tokens'
import type { ToastLayerProps } from './ToastLayer'

/** Alerts are the browser's own dialogs and cover all of the page, but for what it is told to show after them. */
export function ToastLayer({ toastId, children }: ToastLayerProps) {
  const layer = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: an alert may have opened since the last toast
  useLayoutEffect(() => {
    // Browsers before 2024 may not know it.
    layer.current?.hidePopover?.()
    layer.current?.showPopover?.()
  }, [toastId])
  return (
    <div ref={layer} popover="manual" aria-live="polite" style={LAYER}>
      {children}
    </div>
  )
}

const LAYER: CSSProperties = {
  position: 'fixed',
  inset: 0,
  zIndex: 9999,
  boxSizing: 'border-box',
  width: '100%',
  height: '100%',
  margin: 0,
  padding: `0 ${Spacing.lg}px`,
  border: 0,
  background: 'none',
  overflow: 'hidden',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  pointerEvents: 'none',
}
