import { View } from 'react-native'
import { isLowWindow } from '../density/density'
import { useLayoutDimensions } from '../density/LayoutProvider'
import {
  findPlaceBesideColumn,
  useVoiceFabDockStore,
  VOICE_FAB_GAP,
  VOICE_FAB_SIZE,
} from './voiceFabDock'

/** Stands between what scrolls and the bars, so that the voice button never lies on a field or another button. */
export function VoiceFabRoom() {
  const window = useLayoutDimensions()
  return useHasButton() && findPlaceBesideColumn(window) === undefined ? (
    <View style={ROOM} />
  ) : null
}

/** On a low screen, what scrolls leaves the room at its side. */
export function useVoiceFabSideRoom(): number {
  const { height } = useLayoutDimensions()
  return useHasButton() && isLowWindow(height) ? ROOM.height : 0
}

function useHasButton(): boolean {
  return useVoiceFabDockStore(({ buttonCount }) => buttonCount > 0)
}

/** It gives way to long search results. */
const ROOM = { height: VOICE_FAB_GAP + VOICE_FAB_SIZE + VOICE_FAB_GAP, flexShrink: 1 }
