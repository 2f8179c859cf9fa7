/** Asks for a picture of a product: a new photo, or one that the device has. */

import { createLogger } from '../log/logger'
import { presentCancellableAlertChoice } from '../ui/alerts/presentCancellableAlertChoice'
import { ImageService } from './imageService'
import type { ImagePickSession } from './pickSession'

type ImageSource = 'leftover' | 'camera' | 'library'

/** An alert that is just closing would close the camera with it. */
const ALERT_CLOSING_MS = 350

const log = createLogger('promptProductImagePick')

/** Taken or chosen while Android ended the application behind its own camera. Offered until the next choice. */
let leftover: readonly string[] = []

const QUESTION = { title: '选择图片来源', message: '请选择获取图片的方式' }

/** The addresses of the pictures; none when the user went back, or the tap was one too many. */
export async function promptPickProductImageUris(
  session: ImagePickSession,
  most = 1,
  question = QUESTION,
): Promise<readonly string[]> {
  const ticket = session.begin()
  if (!ticket) {
    log.info('Image pick tap ignored: session pending inside grace window')
    return []
  }
  const { id, supersededStale } = ticket
  if (supersededStale) {
    log.warn('Superseding stale image pick session (native dialog never called back)', { id })
  }
  try {
    const source = await promptProductImageSource(question)
    if (!source || !session.isCurrent(id)) return []
    await new Promise((resolve) => setTimeout(resolve, ALERT_CLOSING_MS))
    session.touch(id)
    const addresses = await pickFrom(source, most)
    if (session.isCurrent(id)) return addresses
    log.warn('Discarding picker result from superseded image pick session', { id })
    return []
  } finally {
    session.end(id)
  }
}

async function promptProductImageSource(
  question: typeof QUESTION,
): Promise<ImageSource | undefined> {
  const found = await ImageService.takeLeftover().catch((error: unknown) => {
    log.error('The picture of before the restart is lost', error)
    return []
  })
  if (found.length > 0) leftover = found
  return presentCancellableAlertChoice<ImageSource>({
    ...question,
    actions: [
      ...(leftover.length > 0 ? [{ text: '用刚才的图片', value: 'leftover' } as const] : []),
      { text: '拍照', value: 'camera' },
      { text: '从相册选择', value: 'library' },
    ],
  })
}

async function pickFrom(source: ImageSource, most: number): Promise<readonly string[]> {
  const left = leftover
  leftover = []
  try {
    const addresses = {
      leftover: async () => left,
      camera: ImageService.captureImage,
      library: () => ImageService.pickImages(most),
    }
    return (await addresses[source]()).slice(0, most)
  } catch (error) {
    log.error(source === 'camera' ? 'Capture image error' : 'Select image error', error)
    return []
  }
}
