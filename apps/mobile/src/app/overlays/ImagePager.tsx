import { useLayoutEffect, useRef, useState } from 'react'
import { ScrollView, useWindowDimensions } from 'react-native'
import { PageArrows } from './PageArrows'
import { ZoomableImage } from './ZoomableImage'

interface ImagePagerProps {
  readonly uris: readonly string[]
  readonly index: number
  readonly onIndexChange: (index: number) => void
  readonly onSweep: () => void
}

/** One picture to a page, as large as the window. */
export function ImagePager({ uris, index, onIndexChange, onSweep }: ImagePagerProps) {
  const { width, height } = useWindowDimensions()
  const scroll = useRef<ScrollView>(null)
  const [isZoomed, setZoomed] = useState(false)
  const shown = useRef(-1)

  // At the opening, from outside, and when the window is turned; not when the user's finger has moved it.
  useLayoutEffect(() => {
    if (shown.current === index * width) return
    shown.current = index * width
    scroll.current?.scrollTo({ x: index * width, animated: false })
  }, [index, width])

  return (
    <>
      <ScrollView
        ref={scroll}
        horizontal
        pagingEnabled
        scrollEnabled={!isZoomed}
        showsHorizontalScrollIndicator={false}
        contentOffset={{ x: index * width, y: 0 }}
        scrollEventThrottle={32}
        onScroll={({ nativeEvent }) => {
          const page = nativeEvent.contentOffset.x / width
          if (page % 1 !== 0 || page === index) return
          shown.current = page * width
          onIndexChange(page)
        }}
      >
        {uris.map((uri, page) => (
          <ZoomableImage
            // biome-ignore lint/suspicious/noArrayIndexKey: a better address must not build the page anew
            key={page}
            uri={uri}
            width={width}
            height={height}
            isZoomed={isZoomed && page === index}
            onZoomChange={setZoomed}
            onSweep={onSweep}
          />
        ))}
      </ScrollView>
      {!isZoomed && <PageArrows index={index} count={uris.length} onTurn={onIndexChange} />}
    </>
  )
}
