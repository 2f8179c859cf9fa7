import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { alerts } from '../../platform/alert'
import type { OpenAlert } from '../../platform/alertQueue'
import { keepFocus } from '../inputs/keepFocus'
import { useBackHandler } from '../services/useBackHandler'
import { AlertFrame } from './AlertFrame'

// The frame has a backdrop of its own.
const backdropRule = document.createElement('style')
backdropRule.textContent = 'dialog::backdrop { background: none }'
document.head.append(backdropRule)

/** Enter, Tab, Escape and the browser's Back end what is typed. */
let isTyping = false
const noteKey = ({ key }: { readonly key: string }) => {
  isTyping = !/^(Enter|Tab|Escape)$/.test(key)
}
window.addEventListener('keydown', noteKey, true)
window.addEventListener('popstate', () => {
  isTyping = false
})

/** Draws all alerts, one at a time. Stands once in the application's root. */
export function AlertHost() {
  const alert = useSyncExternalStore(alerts.subscribe, alerts.getOpen)
  return alert && <AlertDialog key={alert.id} alert={alert} />
}

function AlertDialog({ alert }: { readonly alert: OpenAlert }) {
  const dialog = useRef<HTMLDialogElement>(null)
  const messageId = useId()
  const presses = useAlertPresses()
  const keys = useAlertKeys(alert)

  // It came by itself while somebody types, who goes on with that: without its last key, 125 would be 12.
  const [isAside] = useState(
    () => isTyping && document.activeElement?.matches('input, textarea') === true,
  )
  useBackHandler(isAside, () => {
    alert.dismiss()
    return true
  })

  // The browser keeps the page below a modal dialog out of reach and gives the focus back at its end.
  useLayoutEffect(() => {
    if (isAside) return
    const shown = dialog.current
    shown?.showModal()
    // Not a button: a barcode scanner ends each code with Enter, which must not answer anything.
    shown?.querySelector<HTMLElement>('[data-testid=alert]')?.focus()
    // React hears of no focus while it takes the dialog away, and the field must: it selects what is typed over then.
    return alerts.subscribe(() => {
      if (alerts.getOpen() !== alert) shown?.close()
    })
  }, [alert, isAside])

  return (
    <dialog
      ref={dialog}
      open={isAside}
      {...(isAside && keepFocus)}
      role="alertdialog"
      aria-label={alert.title}
      aria-describedby={alert.message && messageId}
      style={SCREEN}
      onPointerDown={presses.onPointerDown}
      onClickCapture={presses.onClickCapture}
      onKeyDown={keys.onKeyDown}
      onKeyUp={keys.onKeyUp}
      // Android's Back closes a dialog without asking the page.
      onClose={(event) => {
        if (!event.currentTarget.open) alert.dismiss()
      }}
    >
      <AlertFrame alert={alert} role="none" messageId={messageId} />
    </dialog>
  )
}

/** A touch whose end opened the alert still sends its click, to whatever button lies there now. */
function useAlertPresses() {
  const isPressed = useRef(false)
  return {
    onPointerDown: () => {
      isPressed.current = true
    },
    onClickCapture: (event: MouseEvent) => {
      if (!isPressed.current && isTouch(event.nativeEvent)) event.stopPropagation()
    },
  }
}

function isTouch(click: object): boolean {
  return 'pointerType' in click && click.pointerType === 'touch'
}

/** Tab goes round inside the alert, Escape dismisses it. */
function useAlertKeys(alert: OpenAlert) {
  const isEscapeDown = useRef(false)
  return {
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key === 'Tab') moveFocus(event)
      if (event.key !== 'Escape') return
      event.preventDefault()
      isEscapeDown.current = true
    },
    // The toolkit's own windows close when Escape is released: this release is not for one below the alert.
    onKeyUp: (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return
      event.stopPropagation()
      if (isEscapeDown.current) alert.dismiss()
    },
  }
}

function moveFocus(event: KeyboardEvent): void {
  event.preventDefault()
  const buttons = Array.from(event.currentTarget.querySelectorAll('button'))
  const focused = buttons.findIndex((button) => button.matches(':focus'))
  const next = event.shiftKey ? Math.max(focused, 0) - 1 : focused + 1
  buttons.at(next % buttons.length)?.focus()
}

const SCREEN: CSSProperties = {
  position: 'fixed',
  inset: 0,
  width: '100%',
  height: '100%',
  maxWidth: 'none',
  maxHeight: 'none',
  margin: 0,
  padding: 0,
  border: 0,
  background: 'none',
  display: 'flex',
  flexDirection: 'column',
}
