import type { shareText as shareTextOnDevice } from './shareText'

/** In a browser it becomes a downloaded file. */
export const shareText: typeof shareTextOnDevice = async (name, text) => {
  const address = URL.createObjectURL(new Blob([text], { type: 'text/plain' }))
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  URL.revokeObjectURL(address)
}
