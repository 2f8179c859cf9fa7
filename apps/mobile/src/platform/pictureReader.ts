import { requireOptionalNativeModule } from 'expo'
import { NativeModules, Platform } from 'react-native'

export interface PictureReader {
  readonly scan: (address: string) => Promise<readonly ReadCode[]>
  readonly recognize: (address: string, script: 'Chinese') => Promise<unknown>
}

interface ReadCode {
  /** Null or empty where the code holds no text. */
  readonly value: string | null
  readonly format: number
}

/**
 * Android has a library for codes and one for text. On an iPhone they would end the application, at a code without text and
 * at text whose language they can't tell: there a module of our own reads both.
 */
export function findPictureReader(
  library: 'BarcodeScanning' | 'TextRecognition',
): PictureReader | null | undefined {
  return Platform.OS === 'ios'
    ? requireOptionalNativeModule<PictureReader>('PictureReaderModule')
    : NativeModules[library]
}
