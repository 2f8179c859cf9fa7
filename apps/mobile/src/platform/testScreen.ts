/** For tests in Node: runs a hook as a screen does that shows nothing. */

import { createRequire } from 'node:module'
import { createElement, type ReactNode } from 'react'
import { onTestFinished, vi } from 'vitest'

export interface TestScreen<Value> {
  /** What the hook has given, drawing by drawing. */
  readonly drawn: readonly Value[]
  /** Waits for a drawing like this. */
  readonly until: (isReached: (value: Value) => boolean) => Promise<Value>
  /** As after a change above the screen. */
  readonly redraw: () => void
  readonly close: () => void
}

interface ScreenRoot {
  render(view: ReactNode): void
  unmount(): void
}

/** Open until the test ends, if nothing closes it before. */
export function openTestScreen<Value>(
  useValue: () => Value,
  wrap: (view: ReactNode) => ReactNode = (view) => view,
): TestScreen<Value> {
  const root = createEmptyRoot()
  const drawn: Value[] = []
  const draw = () => void drawn.push(useValue())
  const redraw = () => root.render(wrap(createElement(Screen, { draw })))
  const close = () => root.unmount()
  onTestFinished(close)
  redraw()
  return {
    drawn,
    redraw,
    until: (isReached) =>
      vi.waitFor(
        () => {
          const [value] = drawn.slice(-1)
          if (value !== undefined && isReached(value)) return value
          throw new Error(`Not reached; the hook gives ${JSON.stringify(value)}`)
        },
        { interval: 5, timeout: 10_000 },
      ),
    close,
  }
}

function Screen({ draw }: { readonly draw: () => void }) {
  draw()
  return null
}

/** As much of a page as the renderer touches while nothing is on it. */
function createEmptyRoot(): ScreenRoot {
  vi.stubGlobal('window', globalThis)
  vi.stubGlobal('HTMLIFrameElement', class {})
  const node = { addEventListener() {}, removeEventListener() {}, textContent: '' }
  const ownerDocument = { ...node, nodeType: 9, nodeName: '#document', activeElement: null }
  const container = { ...node, nodeType: 1, nodeName: 'DIV', tagName: 'DIV', ownerDocument }
  const dom: { createRoot(container: object): ScreenRoot } = createRequire(import.meta.url)(
    'react-dom/client',
  )
  return dom.createRoot(container)
}
