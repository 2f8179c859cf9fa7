/*
 * Registers the home screen under its route name, with its title.
 */
import { HomeScreen } from '../../../screens/home/HomeScreen'
import { createScreen, type MainScreen } from '../../../ui/navigation/createScreen'

export const homeScreens: readonly MainScreen[] = [
  createScreen('Home', HomeScreen, { title: '首页' }),
]
