/** Browser tests reach into the running application, whose code knows nothing of it. */

import type { BrowserContext } from '@playwright/test'

/** For all pages of the browser, from their next start on. */
export async function keepModulesWithinReach(browser: BrowserContext): Promise<void> {
  await browser.addInitScript(() => {
    const modules: Module[] = []
    let define: Define | undefined
    const defineAndKeep: Define = (factory, ...rest) =>
      define?.(
        (...parts) => {
          modules.push(parts[4])
          factory(...parts)
        },
        ...rest,
      )
    Object.defineProperty(window, 'modules', { value: modules })
    // The runtime of the bundle sets its own, and every module calls it.
    Object.defineProperty(window, '__d', {
      set: (own: Define) => {
        define = own
      },
      get: () => define && defineAndKeep,
    })
  })
}

interface Module {
  readonly exports: object
}

/** As the bundler writes every module: a function that gets what the module may use. */
type Factory = (
  ...parts: [
    global: unknown,
    load: unknown,
    loadDefault: unknown,
    loadAll: unknown,
    module: Module,
    ...rest: unknown[],
  ]
) => void
type Define = (factory: Factory, ...rest: unknown[]) => void

declare global {
  interface Window {
    /** What each module of the bundle exports, as far as it has run. */
    readonly modules: Module[]
  }
}
