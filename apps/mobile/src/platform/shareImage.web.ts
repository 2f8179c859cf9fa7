/*
 * Fetches the picture as a PNG file and shares it, or downloads it where the browser can't share
 * such a file.
 */
import { downloadFile } from './downloadFile'
import type { shareImage as shareImageOnDevice } from './shareImage'

/** Browsers on phones have a share sheet; others download the picture. */
export const shareImage: typeof shareImageOnDevice = async (address, title) => {
  const blob = await (await fetch(address)).blob()
  const file = new File([blob], `${title}.png`, { type: 'image/png' })
  const shared = { files: [file], title }
  if (!navigator.canShare?.(shared)) {
    downloadFile(file)
    return
  }
  try {
    await navigator.share(shared)
  } catch (error) {
    // Closing the sheet rejects with an AbortError, which counts as a normal end.
    const isClosed = error instanceof DOMException && error.name === 'AbortError'
    if (!isClosed) throw error
  }
}
