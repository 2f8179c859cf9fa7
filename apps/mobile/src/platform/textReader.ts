import type { TextBlock } from '@corvane/shared/slip-reader'

/** The application for phones has no recogniser of its own yet: it asks the server, or the user types. */
export const canRecognizeText = false

/** The lines of text on a picture. */
export async function recognizeText(_address: string): Promise<readonly TextBlock[]> {
  throw new Error('This device reads no text by itself')
}
