import {
  getMediaImageUrl,
  type MediaReference,
  parseMediaReferences,
} from '@corvane/shared/records'

export interface ImageFields {
  readonly imageUrl?: string | undefined
  readonly imageMediaRef?: MediaReference | undefined
}

/** The picture that stands for a product, from the list stored with it. */
export function parseFirstImageFields(images: string | null | undefined): ImageFields {
  const [imageMediaRef] = parseMediaReferences(images)
  return imageMediaRef ? { imageMediaRef, imageUrl: getMediaImageUrl(imageMediaRef) } : {}
}
