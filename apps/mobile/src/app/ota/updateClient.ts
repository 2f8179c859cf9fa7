/** Replaces the application's code without a store, on devices whose host can do it. */

export interface UpdateClient {
  /** Which code runs now. */
  readonly bundleId: string
  /** Tells the host that this code works. A host that never hears it goes back to the code before. */
  readonly notifyAppReady: () => LaunchResult
  /** What the server has for the installed version; undefined when this code is the newest. */
  readonly checkForUpdate: (server: string) => Promise<CodeUpdate | undefined>
}

export interface LaunchResult {
  /** `RECOVERED`: new code crashed at its first start, and the host went back. */
  readonly status: 'PROMOTED' | 'STABLE' | 'RECOVERED'
  readonly crashedBundleId?: string | undefined
}

export interface CodeUpdate {
  readonly id: string
  readonly status: 'UPDATE' | 'ROLLBACK'
  readonly shouldForceUpdate: boolean
  /** The maker's signature of the code. The host checks it with the key that was built into it. */
  readonly signature: string | undefined
  /** Downloads the code; it runs from the next start. Fails when the signature doesn't fit. */
  readonly updateBundle: () => Promise<unknown>
}

/** For pages, which are current whenever they are loaded, and for hosts that keep the code they came with. */
export const builtInCode: UpdateClient = {
  bundleId: 'built-in',
  notifyAppReady: () => ({ status: 'STABLE' }),
  checkForUpdate: async () => undefined,
}
