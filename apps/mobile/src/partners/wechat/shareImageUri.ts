import { createLogger } from '../../log/logger'
import { files } from '../../platform/files'
import { shareImage } from '../../platform/shareImage'
import { type ImageSource, isShareCancelled, readImageUri } from './imageUri'

interface ShareOptions {
  readonly title?: string | undefined
  readonly filenamePrefix?: string | undefined
}

const logger = createLogger('shareImageUri')

/** Ends when the share sheet is closed, whether something was shared or not. */
export async function shareImageUri(uri: string, options: ShareOptions = {}): Promise<void> {
  const { title = '分享图片', filenamePrefix } = options
  await shareImage(await storeImage(readImageUri(uri, filenamePrefix)), title)
}

/** Some share sheets report as a failure that they were closed. */
export async function shareImageUriSafe(uri: string, options?: ShareOptions): Promise<void> {
  try {
    await shareImageUri(uri, options)
  } catch (error) {
    if (!isShareCancelled(error)) throw error
    logger.info('User cancelled image share')
  }
}

function storeImage(source: ImageSource): Promise<string> | string {
  if (source.kind === 'file') return source.address
  const { fileName } = source
  if (source.kind === 'web') return files.download(source.url, fileName)
  return files.writeBase64(fileName, source.base64)
}
