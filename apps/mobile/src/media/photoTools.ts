import { files } from '../platform/files'
import { pictures } from '../platform/pictures'
import type { PhotoTools } from './compression'

export const photoTools: PhotoTools = {
  shrink: pictures.shrink,
  readSize: files.readSize,
  readDataUrl: files.readDataUrl,
  discard: files.discard,
}
