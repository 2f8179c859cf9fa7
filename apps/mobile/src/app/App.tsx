/*
 * Builds the outermost frame of the application: gestures, safe areas, layout, keyboard, density
 * and tap handling wrap whatever is drawn. Inside them stands either the gallery or the shop,
 * chosen by a flag that is imported as a plain value. The alert host is a sibling of the error
 * boundary, so alerts can still appear after the content has failed.
 */
import { StyleSheet } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { KeyboardProvider } from '../platform/keyboard'
import { AlertHost } from '../ui/alerts/AlertHost'
import { LayoutProvider } from '../ui/density/LayoutProvider'
import { lazyScreen } from '../ui/navigation/lazyScreen'
import { PaperDensityProvider } from '../ui/paperTheme'
import { TapGuard } from '../ui/taps/TapGuard'
import { ErrorBoundary } from './ErrorBoundary'
import { isGalleryOpen } from './isGalleryOpen'
import { ShopApplication } from './ShopApplication'

/**
 * The import sits inside the function, so the gallery's code isn't loaded along with this module.
 */
const Gallery = lazyScreen(async () => (await import('./Gallery')).Gallery)

export function App() {
  return (
    <GestureHandlerRootView style={styles.window}>
      <SafeAreaProvider>
        <LayoutProvider>
          <KeyboardProvider>
            <PaperDensityProvider>
              <TapGuard>
                <ErrorBoundary name="App">
                  {isGalleryOpen ? <Gallery /> : <ShopApplication />}
                </ErrorBoundary>
                <AlertHost />
              </TapGuard>
            </PaperDensityProvider>
          </KeyboardProvider>
        </LayoutProvider>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  )
}

const styles = StyleSheet.create({ window: { flex: 1 } })
