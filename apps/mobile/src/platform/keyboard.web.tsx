import type { ReactNode } from 'react'
import { ScrollView } from 'react-native'
import type { KeyboardAwareScrollViewProps } from 'react-native-keyboard-controller'

export function KeyboardAwareScrollView({ bottomOffset, ...scroll }: KeyboardAwareScrollViewProps) {
  return <ScrollView {...scroll} />
}

export function KeyboardProvider({ children }: { readonly children: ReactNode }) {
  return children
}
