import type { OcrTableData } from '@corvane/shared/recognition'
import { readSlipOfText, type TextBlock } from '@corvane/shared/slip-reader'
import { NativeModules } from 'react-native'
import { readRecognizedText } from './recognizedText'

interface Recognizer {
  readonly recognize: (address: string, script: 'Chinese') => Promise<unknown>
}

/** Of @react-native-ml-kit/text-recognition. An application that was built without it asks the server. */
const recognizer: Recognizer | undefined = NativeModules.TextRecognition ?? undefined

export const canRecognizeText = recognizer !== undefined

/** The lines of text on a picture. */
export async function recognizeText(address: string): Promise<readonly TextBlock[]> {
  if (!recognizer) throw new Error('This device reads no text by itself')
  return readRecognizedText(await recognizer.recognize(address, 'Chinese'))
}

/** The goods on a photographed slip; undefined when there is no table on it. */
export async function recognizeSlip(address: string): Promise<OcrTableData | undefined> {
  return readSlipOfText(await recognizeText(address))
}
