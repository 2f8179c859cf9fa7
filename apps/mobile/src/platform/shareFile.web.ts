import { downloadFile } from './downloadFile'
import type { shareFile as shareFileOnDevice } from './shareFile'

/** In a browser it becomes a downloaded file. */
export const shareFile: typeof shareFileOnDevice = async ({ address, name, type }) => {
  const blob = await (await fetch(address)).blob()
  downloadFile(new File([blob], name, { type }))
}
