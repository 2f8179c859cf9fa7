import { useEffect } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import type { useBackHandler as useBackHandlerOfDevice } from './useBackHandler'

const handlers: (() => boolean)[] = []
let escapePress: KeyboardEvent | undefined

/** Escape is the browser's Back for whatever lies above the page. */
export const useBackHandler: typeof useBackHandlerOfDevice = (active, handler) => {
  const latest = useLatestRef(handler)
  useEffect(() => {
    if (!active) return
    const ask = () => latest.current()
    listen()
    handlers.push(ask)
    return () => {
      handlers.splice(handlers.indexOf(ask), 1)
    }
  }, [active, latest])
}

/** Once for the life of the page: with a listener each, one press could close several layers. */
function listen(): void {
  // On its way down: the toolkit's text fields keep their keys from everything above them.
  document.addEventListener('keydown', noteEscape, true)
  document.addEventListener('keyup', askOnEscape)
}

/** An Escape that ends the writing of a Chinese word is not for the layer. */
function noteEscape(event: KeyboardEvent): void {
  if (event.key === 'Escape') escapePress = event.isComposing ? undefined : event
}

/** On release, as the toolkit's own windows and our alerts do, which keep it from the layers below them. */
function askOnEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape') return
  const isForLayers = escapePress?.defaultPrevented === false
  escapePress = undefined
  if (!isForLayers) return
  for (const ask of [...handlers].reverse()) if (ask()) return
}
