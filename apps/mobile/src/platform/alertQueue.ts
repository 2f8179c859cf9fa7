import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { createListeners } from './listeners'

export interface AlertButton {
  readonly text: string
  readonly style?: 'default' | 'cancel' | 'destructive'
  /** Of several to choose from, the one that holds now. */
  readonly isChosen?: boolean
  readonly onPress?: () => void
}

export interface AlertRequest {
  readonly title: string
  readonly message?: string
  /** The main action last. More than three are a list to choose from, in the order given. */
  readonly buttons?: readonly AlertButton[]
  /** For one that only says that all went well: goods that are scanned close it. */
  readonly givesWay?: boolean
}

/** Answers with the button that was chosen, or null when the alert was closed without one. */
export type ShowAlert = (request: AlertRequest) => Promise<AlertButton | null>

/** The alert that is on the screen now. */
export interface OpenAlert {
  readonly id: number
  readonly title: string
  readonly message: string | undefined
  /** Cancel first, the main action last. */
  readonly buttons: readonly AlertButton[]
  readonly givesWay: boolean
  answer(button: AlertButton): void
  /** For Back, Escape and a tap outside: they choose the cancel button where there is one. */
  dismiss(): void
}

export interface AlertQueue {
  readonly show: ShowAlert
  readonly getOpen: () => OpenAlert | null
  readonly subscribe: (listener: () => void) => () => void
}

/** Android draws three buttons at most and drops the others, 取消 included. */
export function isLongChoice({ buttons }: Pick<OpenAlert, 'buttons'>): boolean {
  return buttons.length > 3
}

/** One alert at a time; those that come meanwhile wait for its answer. */
export function createAlertQueue(): AlertQueue {
  let alerts: readonly OpenAlert[] = []
  let lastId = 0
  const listeners = createListeners()

  function change(next: readonly OpenAlert[]) {
    alerts = next
    listeners.tell()
  }

  function open(
    { title, message, buttons: asked = [], givesWay = false }: AlertRequest,
    resolve: (button: AlertButton | null) => void,
  ): OpenAlert {
    const settle = (button: AlertButton | null) => {
      if (!alerts.includes(alert)) return
      change(alerts.filter((other) => other !== alert))
      resolve(button)
      button?.onPress?.()
    }
    const buttons = asked.length > 0 ? asked : [{ text: '知道了' }]
    const cancel = buttons.find(isCancel) ?? null
    const alert: OpenAlert = {
      id: ++lastId,
      title: formatIdentifierCodeForDisplay(title),
      // The rules of the shop name products as they are stored.
      message: message && formatIdentifierCodeForDisplay(message),
      buttons: [...buttons.filter(isCancel), ...buttons.filter((button) => !isCancel(button))],
      givesWay,
      answer: settle,
      dismiss: () => settle(cancel),
    }
    return alert
  }

  return {
    show: (request) => new Promise((resolve) => change([...alerts, open(request, resolve)])),
    getOpen: () => alerts[0] ?? null,
    subscribe: listeners.subscribe,
  }
}

export function isCancel(button: AlertButton): boolean {
  return button.style === 'cancel'
}
