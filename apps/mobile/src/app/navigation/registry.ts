/** Every screen of the main stack. Only `MainNavigator` imports this: it reaches the whole application. */

import type { MainScreen } from '../../ui/navigation/createScreen'
import { homeScreens } from './routes/homeScreens'

export const allMainScreens: readonly MainScreen[] = [...homeScreens]
