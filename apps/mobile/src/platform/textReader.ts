import type { OcrTableData } from '@corvane/shared/recognition'
import { readSlipOfText, type TextBlock } from '@corvane/shared/slip-reader'
import { findPictureReader } from './pictureReader'
import { readRecognizedText } from './recognizedText'

const reader = findPictureReader('TextRecognition')

/** An application that was built without it asks the server. */
export const canRecognizeText = Boolean(reader)

/** The lines of text on a picture. */
export async function recognizeText(address: string): Promise<readonly TextBlock[]> {
  if (!reader) throw new Error('This device reads no text by itself')
  return readRecognizedText(await reader.recognize(address, 'Chinese'))
}

/** The goods on a photographed slip; undefined when there is no table on it. */
export async function recognizeSlip(address: string): Promise<OcrTableData | undefined> {
  return readSlipOfText(await recognizeText(address))
}
