import type { RefObject } from 'react'
import type { View } from 'react-native'

/** The address of a PNG picture of the view; what can't be drawn fails. */
export async function captureView(view: RefObject<View | null>): Promise<string> {
  // Read when it is needed: in browsers it draws the whole page anew by itself.
  const { captureRef } = await import('react-native-view-shot')
  return captureRef(view, {
    format: 'png',
    quality: 1,
    result: 'tmpfile',
    // Without it iPhones draw nothing of a picture that is higher than 8,192 pixels, and call it a success.
    useRenderInContext: true,
  })
}
