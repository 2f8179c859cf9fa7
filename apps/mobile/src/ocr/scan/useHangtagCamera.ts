/*
 * Holds which mode the camera is open in and turns what the sheet reports into calls of the
 * owner's callbacks. Opening sets the mode, and the mode decides through reportsOf which handlers
 * the sheet gets: one for a photo, or one for raw codes. Closing merely clears the mode; the
 * sheet's onDismiss then hands over a filled barcode and tells the owner that the camera has
 * closed.
 */
import { useMemo, useRef, useState } from 'react'
import { Vibration } from 'react-native'
import { showAlert } from '../../platform/alert'
import { ASKS_BY_ITSELF } from '../../platform/camera/LiveCamera'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { PermissionService } from '../../ui/permissions/PermissionService'
import { type CameraMode, createBarcodeFill, createFreshIdentities } from './cameraState'
import type { HangtagCameraSheetProps, HangtagCapture } from './HangtagCameraSheet'

export interface HangtagCameraCallbacks {
  readonly onCaptured?: ((capture: HangtagCapture) => Promise<void>) | undefined
  /** Called once the camera has gone. */
  readonly onBarcodeFilled?: ((identity: string) => void) | undefined
  /** Answers whether the camera may close. */
  readonly onBarcodeCartIdentities?:
    | ((identities: readonly string[]) => Promise<boolean>)
    | undefined
  readonly onClosed?: (() => void) | undefined
}

/** Opens the camera in one of its modes, and takes what it sees. */
export function useHangtagCamera(callbacks: HangtagCameraCallbacks) {
  // Handlers reach the callbacks through this ref, so they call the current ones without having to
  // be rebuilt when the owner renders again.
  const latest = useLatestRef(callbacks)
  const [mode, setMode] = useState<CameraMode>()
  // Keeps the barcode between closing the sheet and its dismissal. Being a ref, it can be read in
  // onDismiss without waiting for a render.
  const filled = useRef<string>(undefined)
  const open = async (wanted: CameraMode) => {
    // A refusal ends in onClosed although nothing was opened, so an owner waiting for the camera
    // to end isn't left waiting.
    if (!ASKS_BY_ITSELF && !(await PermissionService.ensureCameraPermission())) {
      return latest.current.onClosed?.()
    }
    filled.current = undefined
    setMode(wanted)
  }
  // Rebuilt when the mode changes and not at every render: the handlers remember what was warned
  // about, counted or is still being added, and a rebuild would forget it. Closing and opening
  // again starts afresh.
  const reports = useMemo(() => {
    const close = () => setMode(undefined)
    const fill = (identity: string) => {
      filled.current = identity
      close()
    }
    const addToCart = async (identities: readonly string[]) => {
      // Without the callback the answer is undefined, and the camera stays open.
      if (await latest.current.onBarcodeCartIdentities?.(identities)) close()
    }
    const capture = async (taken: HangtagCapture) => {
      // Closes first, so the sheet doesn't stay up while the owner works on the photo.
      close()
      await latest.current.onCaptured?.(taken)
    }
    return mode && reportsOf(mode, { fill, addToCart, capture })
  }, [mode, latest])
  const hangtagCameraSheetProps: HangtagCameraSheetProps = {
    mode,
    ...reports,
    onClose: () => setMode(undefined),
    onDismiss: () => {
      const identity = filled.current
      // Cleared before the callbacks run, so a further dismissal can't report the same barcode
      // again.
      filled.current = undefined
      if (identity !== undefined) latest.current.onBarcodeFilled?.(identity)
      latest.current.onClosed?.()
    },
  }
  return { openHangtagCamera: open, hangtagCameraSheetProps }
}

interface Takers {
  readonly fill: (identity: string) => void
  readonly addToCart: (identities: readonly string[]) => Promise<void>
  readonly capture: (capture: HangtagCapture) => Promise<void>
}

function reportsOf(
  mode: CameraMode,
  { fill, addToCart, capture }: Takers,
): Pick<HangtagCameraSheetProps, 'onCaptured' | 'onRawCodesDetected'> {
  if (mode === 'hangtagParallel') return { onCaptured: capture }
  if (mode === 'barcodeFill') {
    const take = createBarcodeFill()
    return {
      onRawCodesDetected: (codes) => {
        for (const code of codes) {
          const step = take(code)
          if (step === 'warn') void showAlert({ title: '提示', message: NO_PRODUCT_CODE })
          else if (step !== 'ignore') fill(step.identity)
        }
      },
    }
  }
  const takeFresh = createFreshIdentities()
  let isBusy = false
  return {
    onRawCodesDetected: async (codes) => {
      // Must come before takeFresh, which notes what it hands out: codes seen while busy would
      // otherwise be taken as counted without having been added. Like this they are still fresh in
      // a later frame.
      if (isBusy) return
      const identities = takeFresh(codes, Date.now())
      if (identities.length === 0) return
      isBusy = true
      Vibration.vibrate(100)
      try {
        await addToCart(identities)
      } finally {
        // Also released when adding fails; otherwise no later frame would be taken until the
        // camera is opened again.
        isBusy = false
      }
    },
  }
}

const NO_PRODUCT_CODE = '该二维码不像商品条码，请扫描商品一维码或店内码'
