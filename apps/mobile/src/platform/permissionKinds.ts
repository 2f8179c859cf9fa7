export type PermissionKind = 'microphone' | 'camera' | 'photoLibrary'

/**
 * `limited`: granted in part, as for chosen pictures only. `denied`: not granted, the system may still be asked.
 * `blocked`: only the system's settings can grant it. `unavailable`: there is nothing here that it could be for.
 */
export type PermissionStatus = 'granted' | 'limited' | 'denied' | 'blocked' | 'unavailable'

export interface SystemPermissions {
  readonly check: (kind: PermissionKind) => Promise<PermissionStatus>
  readonly request: (kind: PermissionKind) => Promise<PermissionStatus>
  /** Missing where an application can't open the settings. */
  readonly openSettings?: () => Promise<void>
}
