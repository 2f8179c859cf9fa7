import { useEffect } from 'react'
import { createStore, useStore } from 'zustand'
import type { CameraMode } from './cameraState'
import { HangtagCameraSheet } from './HangtagCameraSheet'
import { useHangtagCamera } from './useHangtagCamera'

/** Undefined when the user closes the camera. */
export function scanOneBarcode(): Promise<string | undefined> {
  return new Promise((onResult) => requests.setState({ mode: 'barcodeFill', onResult }, true))
}

/** The address of a photo; undefined when the user closes the camera. */
export function photographHangtag(notice: string): Promise<string | undefined> {
  return new Promise((onResult) =>
    requests.setState({ mode: 'hangtagParallel', notice, onResult }, true),
  )
}

interface CameraRequest {
  readonly mode?: CameraMode
  readonly notice?: string
  /** The first call counts. */
  readonly onResult?: (result: string | undefined) => void
}

const requests = createStore<CameraRequest>(() => ({}))

/** The camera of those who ask for it once. Stands beside the screens. */
export function CameraHost() {
  const request = useStore(requests)
  const { openHangtagCamera, hangtagCameraSheetProps } = useHangtagCamera({
    onBarcodeFilled: request.onResult,
    onCaptured: async ({ photoUri }) => request.onResult?.(photoUri),
    onClosed: () => request.onResult?.(undefined),
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request opens the camera once
  useEffect(() => {
    if (request.mode) void openHangtagCamera(request.mode)
  }, [request])
  return <HangtagCameraSheet {...hangtagCameraSheetProps} notice={request.notice} />
}
