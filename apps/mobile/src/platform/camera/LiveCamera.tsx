import { type BarcodeType, CameraView } from 'expo-camera'
import { useImperativeHandle, useRef } from 'react'
import { NativeModules, StyleSheet } from 'react-native'
import type { CodeInSight, LiveCameraProps, WantedCodes } from './cameraTypes'

/** Whoever opens the camera has to ask first. */
export const ASKS_BY_ITSELF = false

const BARCODE_TYPES: Record<WantedCodes, BarcodeType[]> = {
  all: [
    'ean13',
    'ean8',
    'upc_a',
    'upc_e',
    'code128',
    'code39',
    'code93',
    'itf14',
    'codabar',
    'qr',
    'datamatrix',
  ],
  qr: ['qr'],
}

/** What the camera sees, and the codes in it. */
export function LiveCamera({ ref, wantedCodes = 'all', onCodes, onUnavailable }: LiveCameraProps) {
  const camera = useRef<CameraView>(null)
  // Asked before, Android never answers.
  const isReady = useRef(false)
  useImperativeHandle(ref, () => ({
    takePhoto: async () =>
      isReady.current ? (await camera.current?.takePictureAsync())?.uri : undefined,
  }))
  return (
    <CameraView
      ref={camera}
      style={StyleSheet.absoluteFill}
      barcodeScannerSettings={{ barcodeTypes: BARCODE_TYPES[wantedCodes] }}
      onBarcodeScanned={({ data, type }) => onCodes([{ value: data, type }])}
      onCameraReady={() => {
        isReady.current = true
      }}
      onMountError={onUnavailable}
    />
  )
}

interface ReadCode {
  readonly value: string | null
  readonly format: number
}

const QR_CODE = 256

/**
 * By @react-native-ml-kit/barcode-scanning: the camera's library reads pictures only on phones with Google's shop, and
 * no barcodes on iPhones.
 */
export async function readCodesOfPicture(
  address: string,
  wanted: WantedCodes = 'all',
): Promise<readonly CodeInSight[]> {
  const codes: readonly ReadCode[] = await NativeModules.BarcodeScanning.scan(address)
  return codes.flatMap(({ value, format }) =>
    value && (wanted === 'all' || format === QR_CODE) ? [{ value, type: String(format) }] : [],
  )
}
