/** Pictures as files on this device. They are known by what they show: their addresses change all the time. */

import { fnv1a } from '@corvane/shared/sync'
import { files } from '../platform/files'

const downloads = new Map<string, Promise<string>>()

export const ImageCacheService = {
  getCachedUriByCacheKey: (cacheKey: string) => files.find(fileNameOf(cacheKey)),

  getCachedUri: (url: string, cacheKey = url) => files.find(fileNameOf(cacheKey)),

  /** `force` downloads also what is there. Views that ask at the same time share one file and its address. */
  downloadAndCache(
    url: string,
    cacheKey = url,
    { force = false }: { readonly force?: boolean | undefined } = {},
  ): Promise<string> {
    const name = fileNameOf(cacheKey)
    const running = downloads.get(name)
    if (running) return running
    const download = keep(url, name, force).finally(() => downloads.delete(name))
    downloads.set(name, download)
    return download
  },
}

async function keep(url: string, name: string, force: boolean): Promise<string> {
  const kept = force ? null : await files.find(name)
  return kept ?? files.download(url, name)
}

/** Keys hold slashes, and addresses may be longer than the name of a file. */
function fileNameOf(cacheKey: string): string {
  const readable = cacheKey.replace(/[^\w.-]+/g, '_').slice(-120)
  return `${fnv1a(cacheKey).toString(16)}-${readable}`
}
