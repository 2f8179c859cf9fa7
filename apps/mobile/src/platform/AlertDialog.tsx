import {
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  useId,
  useLayoutEffect,
  useRef,
} from 'react'
import look from './AlertDialog.module.css'
import type { AlertButton, OpenAlert } from './alertQueue'

/** An alert in the browser. */
export function AlertDialog({ alert }: { readonly alert: OpenAlert }) {
  const dialog = useRef<HTMLDialogElement>(null)
  const card = useRef<HTMLDivElement>(null)
  const titleId = useId()
  const messageId = useId()
  const presses = useAlertPresses(alert)
  const keys = useAlertKeys(alert)

  // The browser keeps the page below a modal dialog out of reach and gives the focus back at its end.
  useLayoutEffect(() => {
    const shown = dialog.current
    shown?.showModal()
    // Not a button: a barcode scanner ends each code with Enter, which must not answer anything.
    card.current?.focus()
    return () => shown?.close()
  }, [])

  const isPair = alert.buttons.length === 2
  const buttons = alert.buttons.map((button, index) => (
    <button
      key={button.text}
      type="button"
      className={buttonLook(button, index === alert.buttons.length - 1)}
      onClick={() => alert.answer(button)}
    >
      {button.text}
    </button>
  ))

  return (
    <dialog
      ref={dialog}
      role="alertdialog"
      aria-labelledby={titleId}
      aria-describedby={alert.message && messageId}
      className={look.screen}
      onPointerDown={presses.onPointerDown}
      onClickCapture={presses.onClickCapture}
      onClick={presses.onClick}
      onKeyDown={keys.onKeyDown}
      onKeyUp={keys.onKeyUp}
      // Android's Back closes a dialog without asking the page.
      onClose={(event) => {
        if (!event.currentTarget.open) alert.dismiss()
      }}
    >
      <div ref={card} tabIndex={-1} className={look.card}>
        <h2 id={titleId} className={look.title}>
          {alert.title}
        </h2>
        {alert.message && (
          <p id={messageId} className={look.message}>
            {alert.message}
          </p>
        )}
        <div className={isPair ? `${look.buttons} ${look.pair}` : look.buttons}>
          {isPair ? buttons : buttons.reverse()}
        </div>
      </div>
    </dialog>
  )
}

function buttonLook({ style }: AlertButton, isMain: boolean): string {
  if (style === 'cancel') return `${look.button} ${look.cancel}`
  const rank = isMain ? `${look.button} ${look.main}` : `${look.button}`
  return style === 'destructive' ? `${rank} ${look.destructive}` : rank
}

/** A tap outside the card dismisses the alert. */
function useAlertPresses(alert: OpenAlert) {
  const pressed = useRef<EventTarget | null>(null)
  return {
    onPointerDown: (event: PointerEvent) => {
      pressed.current = event.target
    },
    // A touch whose end opened the alert still sends its click, to whatever button lies there now.
    onClickCapture: (event: MouseEvent) => {
      if (pressed.current === null && isTouch(event.nativeEvent)) event.stopPropagation()
    },
    // A text selection that ends outside has begun inside.
    onClick: (event: MouseEvent) => {
      const isOutside = event.target === event.currentTarget
      if (isOutside && pressed.current === event.target) alert.dismiss()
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
