/** The device's camera and its photos. Pictures come as addresses of files; none means that the user went back. */

import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import {
  getCameraPermissionsAsync,
  getPendingResultAsync,
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
} from 'expo-image-picker'
import { Image } from 'react-native'

export const pictures = {
  /** Browsers ask by themselves, and only when a photo is taken. */
  isCameraAllowed: async () => (await getCameraPermissionsAsync()).granted,
  takePhoto: async () => addressesOf(await launchCameraAsync({ mediaTypes: 'images' })),
  choose: async (most: number) =>
    addressesOf(
      await launchImageLibraryAsync({
        mediaTypes: 'images',
        allowsMultipleSelection: most > 1,
        selectionLimit: most,
      }),
    ),

  /** What was taken or chosen while Android ended the application behind its own camera. Comes once. */
  async takeLeftover(): Promise<readonly string[]> {
    const result = await getPendingResultAsync()
    return result && 'assets' in result ? addressesOf(result) : []
  },

  /** A JPEG of the picture, no edge of it longer than the given number of pixels. */
  async shrink(address: string, longestEdge: number, quality: number): Promise<string> {
    const { width, height } = await measure(address)
    const picture = ImageManipulator.manipulate(address)
    const scale = longestEdge / Math.max(width, height)
    if (scale < 1) picture.resize({ width: Math.round(width * scale) })
    const drawn = await picture.renderAsync()
    const { uri } = await drawn.saveAsync({ format: SaveFormat.JPEG, compress: quality })
    return uri
  },
}

function addressesOf({ assets }: ImagePickerResult): readonly string[] {
  return (assets ?? []).map(({ uri }) => uri)
}

function measure(address: string): Promise<{ readonly width: number; readonly height: number }> {
  return new Promise((resolve, reject) => {
    Image.getSize(address, (width, height) => resolve({ width, height }), reject)
  })
}
