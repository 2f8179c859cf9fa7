/**
 * The bundler puts what several later screens share into one file, and would have the page load it before the
 * first screen. Ours only names it: it comes with the first screen that is loaded later.
 */
export function joinSharedCode(): void {
  const address = document.querySelector('meta[name="shared-code"]')?.getAttribute('content')
  const load = globalThis.__loadBundleAsync
  if (!address || !load) return
  globalThis.__loadBundleAsync = async (path) => {
    await load(address)
    return load(path)
  }
}

declare global {
  /** The bundler's, for `import()`. It loads each file once. */
  var __loadBundleAsync: ((path: string) => Promise<void>) | undefined
}
