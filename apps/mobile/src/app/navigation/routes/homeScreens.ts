import { HomeScreen } from '../../home/HomeScreen'
import { createScreen, type MainScreen } from '../createScreen'

export const homeScreens: readonly MainScreen[] = [
  createScreen('Home', HomeScreen, { title: '首页' }),
]
