import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { showToast } from '../../services/toastStore'

/** For changes that the server makes: without a network their buttons are grey and say why. */
export function useOnlineOnly() {
  const isOffline = useIsDeviceOffline()
  return {
    isOffline,
    whenOnline(work: () => unknown): void {
      if (isOffline) showToast('当前离线，联网后才能修改')
      else void work()
    },
  }
}
