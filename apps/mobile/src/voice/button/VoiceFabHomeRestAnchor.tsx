import { type ReactNode, useEffect, useRef } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { publishVoiceFabHomeRestFromWindowRect, useVoiceFabHomeRestStore } from './homeRest'

interface VoiceFabHomeRestAnchorProps {
  readonly style?: StyleProp<ViewStyle>
  readonly children: ReactNode
}

/** Stands around the entry of the home beside which the voice button rests. */
export function VoiceFabHomeRestAnchor({ style, children }: VoiceFabHomeRestAnchorProps) {
  const anchor = useRef<View>(null)
  useEffect(() => useVoiceFabHomeRestStore.getState().markUnavailable, [])
  return (
    <View
      ref={anchor}
      // Android draws views without a look of their own into their parent, where nobody can measure them.
      collapsable={false}
      style={style}
      onLayout={() =>
        anchor.current?.measureInWindow((x, y, width, height) =>
          publishVoiceFabHomeRestFromWindowRect({ x, y, width, height }),
        )
      }
    >
      {children}
    </View>
  )
}
