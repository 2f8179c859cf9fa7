import { SafeAreaProvider } from 'react-native-safe-area-context'
import { AlertHost } from '../platform/alert'
import { FirstPage } from './firstPage/FirstPage'

export function App() {
  return (
    <SafeAreaProvider>
      <FirstPage />
      <AlertHost />
    </SafeAreaProvider>
  )
}
