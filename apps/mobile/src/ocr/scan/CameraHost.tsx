import { useEffect } from 'react'
import { createStore, useStore } from 'zustand'
import type { CameraMode } from './cameraState'
import { HangtagCameraSheet } from './HangtagCameraSheet'
import { useHangtagCamera } from './useHangtagCamera'

/** Undefined when the user closes the camera. */
export function scanOneBarcode(): Promise<string | undefined> {
  return new Promise((onBarcode) => requests.setState({ mode: 'barcodeFill', onBarcode }))
}

interface CameraRequest {
  readonly mode?: CameraMode
  readonly onBarcode?: (identity: string | undefined) => void
}

const requests = createStore<CameraRequest>(() => ({}))

/** The camera of those who ask for it once. Stands beside the screens. */
export function CameraHost() {
  const request = useStore(requests)
  const { openHangtagCamera, hangtagCameraSheetProps } = useHangtagCamera({
    onBarcodeFilled: request.onBarcode,
    onClosed: () => request.onBarcode?.(undefined),
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request opens the camera once
  useEffect(() => {
    if (request.mode) void openHangtagCamera(request.mode)
  }, [request])
  return <HangtagCameraSheet {...hangtagCameraSheetProps} />
}
