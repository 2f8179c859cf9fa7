import type { ReactNode } from 'react'
import { Pressable, Text, View } from 'react-native'
import { look } from './look'

export function Card({
  title,
  children,
}: {
  readonly title: string
  readonly children: ReactNode
}) {
  return (
    <View style={look.card}>
      <Text role="heading" style={look.title}>
        {title}
      </Text>
      {children}
    </View>
  )
}

export function TextButton({
  text,
  onPress,
}: {
  readonly text: string
  readonly onPress: () => void
}) {
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [look.button, pressed && look.pressed]}
    >
      <Text style={look.buttonText}>{text}</Text>
    </Pressable>
  )
}
