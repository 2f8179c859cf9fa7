/*
 * Shows a picture by finding an address for it first, and by trying one fresh address if loading
 * fails. The hook derives a key for the picture, looks its address up in an effect, and keeps key
 * and address together in state. A load error goes to recover, which either replaces the address
 * or tells the caller through onError.
 */
import {
  getMediaImageCacheKey,
  type MediaAccessContext,
  type MediaReference,
  type MediaVariant,
} from '@corvane/shared/records'
import { useEffect, useState } from 'react'
import { Image, type ImageResizeMode, type ImageStyle, type StyleProp } from 'react-native'
import { findPreviewAddress } from '../services/imagePreview/previewImages'
import { useLatestRef } from '../services/tasks/useLatestRef'
import { resolveMediaDisplayUrl } from './displayUrls'

export interface CachedImageProps {
  readonly url?: string | undefined
  readonly cacheKey?: string | undefined
  /** Goes before the address. */
  readonly mediaRef?: MediaReference | undefined
  readonly preferredVariant?: MediaVariant | undefined
  readonly accessContext?: MediaAccessContext | undefined
  readonly style?: StyleProp<ImageStyle>
  readonly resizeMode?: ImageResizeMode | undefined
  readonly onError?: (() => void) | undefined
}

interface FoundPicture {
  readonly picture: string
  readonly address: string
  readonly isRefreshed?: boolean | undefined
}

/** A picture of the shop, from this device where it has been shown before. */
export function CachedImage({ style, resizeMode = 'cover', ...source }: CachedImageProps) {
  const { address, recover } = usePictureAddress(source)
  return (
    <Image
      source={address ? { uri: address } : undefined}
      style={style}
      resizeMode={resizeMode}
      onError={recover}
    />
  )
}

function usePictureAddress(source: Omit<CachedImageProps, 'style' | 'resizeMode'>) {
  const { url = '', cacheKey, mediaRef, preferredVariant = 'thumbnail', accessContext } = source
  // The server gives the same picture another address each time.
  const picture = mediaRef ? getMediaImageCacheKey(mediaRef, preferredVariant) : (cacheKey ?? url)
  // The effect reads the props from here, so a new address for the same picture doesn't start
  // another search.
  const latest = useLatestRef({ ...source, uri: url, preferredVariant })
  const [found, setFound] = useState<FoundPicture>()
  useEffect(() => {
    let isShown = true
    // The default steps in when the search finds undefined: the address from the props is then
    // used.
    void findPreviewAddress(latest.current).then((address = latest.current.uri) => {
      // A slow search for an earlier picture must not overwrite the one shown now.
      if (!isShown) return
      setFound({ picture, address })
      if (!address) latest.current.onError?.()
    })
    return () => {
      isShown = false
    }
  }, [picture, latest])

  // Right after the picture changes, the state still holds the one before. Its address is held
  // back until the new search ends.
  const isFound = found?.picture === picture
  const recover = async () => {
    // The file may be damaged. A second failure is final.
    const options = { forceRefresh: true, accessContext }
    // Only a media reference can be resolved anew, and only once per search. A failed request
    // counts as no address, so it ends in onError too.
    const address =
      mediaRef && isFound && !found.isRefreshed
        ? await resolveMediaDisplayUrl(mediaRef, preferredVariant, options).catch(() => null)
        : null
    if (address) setFound({ picture, address, isRefreshed: true })
    else latest.current.onError?.()
  }
  return { address: isFound ? found.address : undefined, recover }
}
