import { lazy, Suspense } from 'react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { AlertHost } from '../platform/alert'
import { LayoutProvider } from '../ui/density/LayoutProvider'
import { PaperDensityProvider } from '../ui/paperTheme'
import { FirstPage } from './firstPage/FirstPage'
import { isGalleryOpen } from './openGallery'

const GalleryScreen = lazy(async () => {
  const { GalleryScreen } = await import('../ui/gallery/GalleryScreen')
  return { default: GalleryScreen }
})

export function App() {
  return (
    <SafeAreaProvider>
      <LayoutProvider>
        <PaperDensityProvider>
          {isGalleryOpen ? (
            <Suspense>
              <GalleryScreen />
            </Suspense>
          ) : (
            <FirstPage />
          )}
          <AlertHost />
        </PaperDensityProvider>
      </LayoutProvider>
    </SafeAreaProvider>
  )
}
