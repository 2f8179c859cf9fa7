import { View } from 'react-native'
import { isLowWindow } from '../density/density'
import { useLayoutDimensions } from '../density/LayoutProvider'
import {
  findPlaceBesideColumn,
  useVoiceFabDockStore,
  VOICE_FAB_GAP,
  VOICE_FAB_SIZE,
} from './voiceFabDock'

/** Stands between the fields of a form and its footer, so that the voice button never lies on a field or another button. */
export function VoiceFabRoom() {
  const window = useLayoutDimensions()
  return useHasButton() && findPlaceBesideColumn(window) === undefined ? (
    <View style={ROOM} />
  ) : null
}

/** Whether the footer of an entry screen keeps room for the button in its first row. Low screens have none to give. */
export function useHasVoiceFabSlot(): boolean {
  const { height } = useLayoutDimensions()
  return useHasButton() && !isLowWindow(height)
}

/** On a low screen, what scrolls leaves the room at its side. */
export function useVoiceFabSideRoom(): number {
  const { height } = useLayoutDimensions()
  return useHasButton() && isLowWindow(height) ? ROOM.height : 0
}

function useHasButton(): boolean {
  return useVoiceFabDockStore(({ buttonCount }) => buttonCount > 0)
}

const ROOM = { height: VOICE_FAB_GAP + VOICE_FAB_SIZE + VOICE_FAB_GAP }
