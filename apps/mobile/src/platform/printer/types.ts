/** The ways to a printer, as a device offers them. What a device doesn't have fails with an error that says so. */

export interface Endpoint {
  readonly ipAddress: string
  readonly port: number
}

/** Errors name what went wrong as the system does: ECONNREFUSED, EHOSTUNREACH … */
export interface SocketListener {
  readonly onOpen: () => void
  readonly onData: (bytes: Uint8Array) => void
  /** Once, also when the connection never came about. */
  readonly onClose: (error?: Error) => void
}

export interface PrinterSocket {
  /** Settles when the system has taken the bytes over; a closed connection may leave it open for ever. */
  readonly write: (bytes: Uint8Array) => Promise<void>
  /** Sends what is left, then closes. */
  readonly end: () => void
  readonly destroy: () => void
}

export type OpenSocket = (endpoint: Endpoint, listener: SocketListener) => PrinterSocket

export type BleState = 'on' | 'off' | 'unauthorized' | 'unsupported' | 'unknown' | 'resetting'

export interface BlePeripheral {
  readonly id: string
  readonly name?: string | undefined
  readonly rssi: number
  readonly advertising: {
    readonly isConnectable?: boolean | undefined
    readonly localName?: string | undefined
    readonly serviceUUIDs?: readonly string[] | undefined
  }
}

export interface BleCharacteristic {
  readonly characteristic: string
  readonly properties: {
    readonly Write?: string | undefined
    readonly WriteWithoutResponse?: string | undefined
  }
}

export interface BleService {
  readonly uuid: string
  readonly characteristics: readonly BleCharacteristic[]
}

export interface BleWrite {
  readonly peripheralId: string
  readonly serviceUUID: string
  readonly characteristicUUID: string
  readonly bytes: Uint8Array
  readonly withResponse: boolean
  readonly chunkSize: number
  readonly chunkDelayMs: number
}

export interface BleDisconnect {
  readonly peripheral: string
  /** As the Bluetooth stack numbers its reasons. */
  readonly status?: number | undefined
}

/** Each `watch…` answers what ends it. */
export interface BleCentral {
  /** May be called again at any time. */
  readonly initialize: () => Promise<void>
  readonly getState: () => Promise<BleState>
  readonly watchState: (listener: (state: BleState) => void) => () => void
  readonly startScan: (seconds: number) => Promise<void>
  readonly stopScan: () => Promise<void>
  readonly watchDiscovery: (listener: (peripheral: BlePeripheral) => void) => () => void
  readonly watchScanEnd: (listener: () => void) => () => void
  readonly getDiscoveredPeripherals: () => Promise<readonly BlePeripheral[]>
  readonly connect: (peripheralId: string) => Promise<void>
  readonly disconnect: (peripheralId: string, isForced: boolean) => Promise<void>
  readonly getConnectedIds: () => Promise<readonly string[]>
  /** Android keeps peripherals in a cache, where a dead link would be found again. */
  readonly removePeripheral: (peripheralId: string) => Promise<void>
  readonly isPeripheralConnected: (peripheralId: string) => Promise<boolean>
  readonly watchDisconnect: (listener: (event: BleDisconnect) => void) => () => void
  readonly retrieveServices: (peripheralId: string) => Promise<readonly BleService[]>
  readonly write: (write: BleWrite) => Promise<void>
}

export interface ClassicDevice {
  readonly address: string
  readonly id?: string | undefined
  readonly name?: string | undefined
  readonly bonded?: boolean | undefined
  readonly rssi?: number | undefined
  readonly type?: string | undefined
}

export interface ClassicConnection extends ClassicDevice {
  readonly write: (bytes: Uint8Array) => Promise<void>
}

/** Serial links over Bluetooth, which only Android has. */
export interface ClassicBluetooth {
  readonly isEnabled: () => Promise<boolean>
  readonly requestEnabled: () => Promise<boolean>
  readonly getBondedDevices: () => Promise<readonly ClassicDevice[]>
  readonly startDiscovery: () => Promise<readonly ClassicDevice[]>
  readonly cancelDiscovery: () => Promise<void>
  readonly connect: (address: string, isSecure: boolean) => Promise<ClassicConnection>
  readonly disconnect: (address: string) => Promise<void>
  readonly openSettings: () => Promise<void>
}

export interface NetworkService {
  readonly name?: string | undefined
  readonly port?: number | undefined
  readonly addresses?: readonly string[] | undefined
}

/** Browses the local network for services of a type ("printer"); the answer ends it. One at a time. */
export type BrowseServices = (
  type: string,
  onResolved: (service: NetworkService) => void,
) => () => void

export type BluetoothPermission = 'connect' | 'scan' | 'location'
export type BluetoothPermissionStatus = 'granted' | 'denied' | 'blocked' | 'unavailable'

export interface PrinterDevice {
  readonly system: 'android' | 'ios' | 'web'
  /** 0 where there is none. */
  readonly androidApiLevel: number
  readonly checkPermission: (permission: BluetoothPermission) => Promise<BluetoothPermissionStatus>
  readonly requestPermission: (
    permission: BluetoothPermission,
  ) => Promise<BluetoothPermissionStatus>
}

export type ConnectionKind = 'wifi' | 'other' | 'none'

/** Calls only when the connection has changed, the first time too. */
export type WatchConnection = (listener: (kind: ConnectionKind) => void) => () => void

export interface PrinterPorts {
  readonly openSocket: OpenSocket
  readonly ble: BleCentral
  readonly spp: ClassicBluetooth
  readonly browseServices: BrowseServices
  readonly device: PrinterDevice
  readonly watchConnection: WatchConnection
  readonly watchAppState: (listener: (state: 'active' | 'background') => void) => () => void
}
