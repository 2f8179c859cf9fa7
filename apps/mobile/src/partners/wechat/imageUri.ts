/** Where a picture that is to be shared comes from, and what its file is called. */

export type ImageSource =
  /** On this device already. */
  | { readonly kind: 'file'; readonly address: string }
  | { readonly kind: 'data'; readonly fileName: string; readonly base64: string }
  | { readonly kind: 'web'; readonly fileName: string; readonly url: string }

export function readImageUri(uri: string, filenamePrefix = '', now = Date.now()): ImageSource {
  if (/^(file|content):\/\//.test(uri)) return { kind: 'file', address: uri }
  const name = `${plainFileName(filenamePrefix)}-${now}`
  if (!uri.startsWith('data:')) return { kind: 'web', fileName: `${name}.jpg`, url: uri }
  const [, mediaType, base64] = /^data:([^;,]+);base64,([\s\S]*)$/.exec(uri) ?? []
  if (mediaType === undefined || base64 === undefined) throw new Error('Invalid data URI')
  const extension = mediaType.includes('png') ? 'png' : 'jpg'
  return { kind: 'data', fileName: `${name}.${extension}`, base64 }
}

/** A customer's name may hold what leads to another folder. */
function plainFileName(name: string): string {
  return name.replace(/[^\p{L}\p{N}_-]/gu, '') || 'share-image'
}

export function isShareCancelled(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false
  const { code, message } = { code: '', message: '', ...error, ...messageOf(error) }
  return code === 'ECANCELLED' || /User did not share|cancel/i.test(String(message))
}

/** An error's message is no property of its own that could be copied. */
function messageOf(error: object) {
  return error instanceof Error ? { message: error.message } : {}
}
