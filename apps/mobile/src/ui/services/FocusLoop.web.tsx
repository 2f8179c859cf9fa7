import { type KeyboardEvent, type ReactNode, useRef } from 'react'
import { useTakenFocus } from './useTakenFocus'

/** Tab goes round in the dialog within: what it covers could be pressed without being seen. */
export function FocusLoop({ children }: { readonly children: ReactNode }) {
  const holder = useRef<HTMLDivElement>(null)
  useTakenFocus(holder)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are for the controls in it
    <div ref={holder} onKeyDown={stayInside} style={{ display: 'contents' }}>
      {children}
    </div>
  )
}

const REACHABLE =
  ':is(a[href], button, input, select, textarea, [tabindex]):not([tabindex="-1"], :disabled)'

function stayInside(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Tab') return
  const controls = [...event.currentTarget.querySelectorAll<HTMLElement>(REACHABLE)]
  const [edge, otherEnd] = event.shiftKey
    ? [controls.at(0), controls.at(-1)]
    : [controls.at(-1), controls.at(0)]
  const { activeElement } = document
  const isOnDialog = event.shiftKey && activeElement?.matches('[role="dialog"]')
  if (activeElement !== edge && !isOnDialog) return
  event.preventDefault()
  otherEnd?.focus()
}
