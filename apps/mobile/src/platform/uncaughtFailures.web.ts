import type { watchUncaughtFailures as watchOnDevice } from './uncaughtFailures'

export const watchUncaughtFailures: typeof watchOnDevice = ({ onError, onRejection }) => {
  window.addEventListener('error', ({ error, message }) => onError(error ?? message))
  window.addEventListener('unhandledrejection', ({ reason }) => onRejection(reason))
}
