import { type HangtagParseResult, parseTag } from '@corvane/shared/recognition'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { prepareHangtagImageForOcr } from '../../media/compression'
import { photoTools } from '../../media/photoTools'
import { recognizeText } from '../../platform/textReader'

/** Reads a photographed tag, with the colours and sizes of the business in mind. */
export async function readHangtag(photoUri: string): Promise<HangtagParseResult> {
  const { globalColors, globalSizes } = useAttributeStore.getState()
  const photo = await prepareHangtagImageForOcr(photoUri, photoTools)
  const blocks = await recognizeText(photo).finally(() => photoTools.discard(photo))
  return parseTag(blocks, {
    colorNames: globalColors.map(({ name }) => name),
    sizeNames: globalSizes.map(({ name }) => name),
  })
}

/** What a tag says of colour and size, for the cart; undefined when it says nothing. */
export function ocrDataToTagHint({
  color = '',
  sizeName,
}: Pick<HangtagParseResult, 'color' | 'sizeName'>): TagHint | undefined {
  return color || sizeName ? { colorName: color, sizeName } : undefined
}

export type TagHint = Readonly<Record<'colorName' | 'sizeName', string>>
