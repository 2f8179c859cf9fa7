import type { PermissionKind, PermissionStatus, SystemPermissions } from './permissionKinds'

type Device = Exclude<PermissionKind, 'photoLibrary'>

const STATUS_BY_ANSWER: Readonly<Record<PermissionState, PermissionStatus>> = {
  granted: 'granted',
  prompt: 'denied',
  denied: 'blocked',
}

/** The browser asks by itself as soon as the camera or the microphone is opened. Choosing a picture needs no permission. */
export const systemPermissions: SystemPermissions = {
  check: async (kind) => (kind === 'photoLibrary' ? 'granted' : checkDevice(kind)),
  request: async (kind) => (kind === 'photoLibrary' ? 'granted' : requestDevice(kind)),
}

async function checkDevice(device: Device): Promise<PermissionStatus> {
  // Pages without a secure connection have no devices.
  if (!navigator.mediaDevices) return 'unavailable'
  try {
    const { state } = await navigator.permissions.query({ name: device })
    return STATUS_BY_ANSWER[state]
  } catch {
    // Some browsers don't tell beforehand.
    return 'denied'
  }
}

async function requestDevice(device: Device): Promise<PermissionStatus> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: device === 'microphone',
      video: device === 'camera',
    })
    for (const track of stream.getTracks()) track.stop()
    return 'granted'
  } catch (error) {
    const isRefused = error instanceof DOMException && error.name === 'NotAllowedError'
    return isRefused ? checkDevice(device) : 'unavailable'
  }
}
