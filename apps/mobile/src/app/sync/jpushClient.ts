/** Brings the server's messages for one user to a running device. A phone's push service fits the same interface. */

import { createListeners } from '../../platform/listeners'

export interface JPushClient {
  /** The listener gets every message as it came. The answer ends that. */
  readonly addCustomMessageListener: (listener: MessageListener) => () => void
  /** From now on the device gets what is sent to this user. */
  readonly setAlias: (alias: string) => void
  readonly deleteAlias: () => void
}

type MessageListener = (message: unknown) => void

export interface Connection {
  readonly send: (text: string) => void
  readonly close: () => void
}

export interface ConnectionEvents {
  readonly onOpen: () => void
  readonly onMessage: MessageListener
  readonly onClose: () => void
}

interface ClientNeeds {
  readonly connect: (events: ConnectionEvents) => Connection
  readonly getToken: () => Promise<string | undefined>
}

const FIRST_DELAY = 1_000
const LONGEST_DELAY = 60_000

/** Over a connection to our own server, which takes the user from the session's token and not from the alias. */
export function createJPushClient({ connect, getToken }: ClientNeeds): JPushClient {
  const listeners = createListeners<[message: unknown]>()
  let present: Connection | undefined
  let retry: ReturnType<typeof setTimeout> | undefined
  let delay = FIRST_DELAY

  function open(): void {
    let isReady = false
    const opened = connect({
      onOpen: () => {
        getToken().then((token) => opened.send(JSON.stringify({ token })), opened.close)
      },
      onMessage: (message) => {
        if (isReady) return listeners.tell(message)
        // The first one only says that the server knows the session.
        isReady = true
        delay = FIRST_DELAY
      },
      onClose: () => {
        if (present !== opened) return
        // Also when the server did not know the session: a phone that was locked may have greeted it too late.
        retry = setTimeout(open, delay)
        delay = Math.min(2 * delay, LONGEST_DELAY)
      },
    })
    present = opened
  }

  function close(): void {
    clearTimeout(retry)
    const closing = present
    present = undefined
    closing?.close()
  }

  return {
    addCustomMessageListener: listeners.subscribe,
    setAlias: () => {
      close()
      open()
    },
    deleteAlias: close,
  }
}
