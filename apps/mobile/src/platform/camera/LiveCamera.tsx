import { type BarcodeType, CameraView } from 'expo-camera'
import { useImperativeHandle, useRef } from 'react'
import { StyleSheet } from 'react-native'
import { findPictureReader } from '../pictureReader'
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
      onBarcodeScanned={({ data, type }) => {
        // Android's word for a code without text. iPhones hand over nothing, also for one that begins with 0.
        if (data && data !== 'null') onCodes([{ value: data, type }])
      }}
      onCameraReady={() => {
        isReady.current = true
      }}
      onMountError={onUnavailable}
    />
  )
}

const QR_CODE = 256

/** The camera's library reads pictures only on phones with Google's shop, and no barcodes on iPhones. */
export async function readCodesOfPicture(
  address: string,
  wanted: WantedCodes = 'all',
): Promise<readonly CodeInSight[]> {
  const codes = (await findPictureReader('BarcodeScanning')?.scan(address)) ?? []
  return codes.flatMap(({ value, format }) =>
    value && (wanted === 'all' || format === QR_CODE) ? [{ value, type: String(format) }] : [],
  )
}
