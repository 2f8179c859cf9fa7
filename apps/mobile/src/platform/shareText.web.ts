import { downloadFile } from './downloadFile'
import type { shareText as shareTextOnDevice } from './shareText'

/** In a browser it becomes a downloaded file. */
export const shareText: typeof shareTextOnDevice = async (name, text) => {
  downloadFile(new File([text], name, { type: 'text/plain' }))
}
