/*
 * Keeps files in one folder of the system's cache directory. Writes and downloads go through
 * `replaceFile`, which fills a draft and then moves it over the real name, so a failed fill leaves
 * the earlier file as it was. The methods that take an address open that file directly, wherever
 * it lies.
 */
import { Directory, File, Paths } from 'expo-file-system'
import { type CacheFiles, requireFileName } from './fileRules'
import { randomId } from './randomId'

export const files: CacheFiles = {
  async find(name) {
    const file = fileOf(name)
    return file.exists ? file.uri : null
  },
  writeText: (name, text) => replaceFile(name, (draft) => draft.write(text)),
  writeBase64: (name, base64) =>
    replaceFile(name, (draft) => draft.write(base64, { encoding: 'base64' })),
  download: (url, name) => replaceFile(name, (draft) => File.downloadFileAsync(url, draft)),
  async remove(name) {
    const file = fileOf(name)
    if (file.exists) file.delete()
  },
  // The folder is created first if it is missing, so there is something to delete; the next use
  // makes it anew.
  removeAll: async () => openFolder().delete(),
  readText: (address) => new File(address).text(),
  readBytes: (address) => new File(address).bytes(),
  async readDataUrl(address) {
    const file = new File(address)
    return `data:${file.type || 'application/octet-stream'};base64,${await file.base64()}`
  },
  readSize: async (address) => new File(address).size,
  async discard(address) {
    const file = new File(address)
    if (file.exists) file.delete()
  },
}

function fileOf(name: string): File {
  return new File(openFolder(), requireFileName(name))
}

/** The system may have emptied its cache since the last call. */
function openFolder(): Directory {
  const folder = new Directory(Paths.cache, 'corvane-files')
  folder.create({ intermediates: true, idempotent: true })
  return folder
}

/** An interrupted download leaves half a file, so a file gets its name when it is complete. */
async function replaceFile(name: string, fill: (draft: File) => unknown): Promise<string> {
  const file = fileOf(name)
  // `requireFileName` refuses names with a leading dot, so a draft can't collide with a file that
  // a caller named.
  const draft = new File(openFolder(), `.${randomId()}`)
  try {
    await fill(draft)
    await draft.move(file, { overwrite: true })
  } catch (error) {
    // The fill may have failed before it created anything.
    if (draft.exists) draft.delete()
    throw error
  }
  return file.uri
}
