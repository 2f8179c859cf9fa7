/** A device's Back goes to the screens by itself. */
export function useBrowserBack(): void {}
