import { View } from 'react-native'
import { useLayoutDimensions } from '../density/LayoutProvider'
import {
  findPlaceBesideColumn,
  useVoiceFabDockStore,
  VOICE_FAB_GAP,
  VOICE_FAB_SIZE,
} from './voiceFabDock'

/** Stands between what scrolls and the bars, so that the voice button never lies on a field or another button. */
export function VoiceFabRoom() {
  const { width } = useLayoutDimensions()
  const hasButton = useVoiceFabDockStore(({ buttonCount }) => buttonCount > 0)
  return hasButton && findPlaceBesideColumn(width) === undefined ? <View style={ROOM} /> : null
}

/** It gives way to long search results. */
const ROOM = { height: VOICE_FAB_GAP + VOICE_FAB_SIZE + VOICE_FAB_GAP, flexShrink: 1 }
