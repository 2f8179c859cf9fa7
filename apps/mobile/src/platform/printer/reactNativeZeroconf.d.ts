declare module 'react-native-zeroconf' {
  import type { NetworkService } from './types'

  export default class Zeroconf {
    on(event: 'resolved', listener: (service: NetworkService) => void): void
    scan(type: string, protocol: string, domain: string): void
    stop(): void
    removeDeviceListeners(): void
  }
}
