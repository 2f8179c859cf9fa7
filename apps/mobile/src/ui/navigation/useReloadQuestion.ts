/** An application on a device isn't reloaded while it is used. */
export function useReloadQuestion(_hasChanges: boolean): void {}
