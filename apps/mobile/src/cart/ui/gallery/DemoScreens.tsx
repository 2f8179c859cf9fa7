/*
 * Puts the given cart on a navigation stack together with a plain picker for colours or sizes. The
 * picker takes its question from the picker session instead of route parameters, and hands the
 * chosen items back through resolveAttributePicker. Both ways out, the button and the way back,
 * end in an answer.
 */
import { NavigationContainer } from '@react-navigation/native'
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { type ComponentType, useEffect, useState } from 'react'
import { View } from 'react-native'
import { ActionButton } from '../../../ui/business/ActionButton'
import { PillChips } from '../../../ui/choices/PillChips'
import { defaultStackScreenOptions } from '../../../ui/header/CustomHeader'
import { goBack, navigationRef } from '../../../ui/navigation/navigationRef'
import { Spacing } from '../../../ui/tokens'
import { getAttributePickerSession, resolveAttributePicker } from '../attributes/pickerSession'
import type { AttributeItem } from '../stores/attributeStore'
import { useAttributeStore } from '../stores/attributeStore'

const Stack = createNativeStackNavigator()

/** A cart with the screen that its lines open for colours and sizes. */
export function DemoScreens({ cart }: { readonly cart: ComponentType }) {
  return (
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator screenOptions={defaultStackScreenOptions}>
        <Stack.Screen name="Cart" component={cart} options={{ headerShown: false }} />
        <Stack.Screen
          name="AttributePicker"
          component={DemoPicker}
          options={{ title: '选择属性' }}
        />
      </Stack.Navigator>
    </NavigationContainer>
  )
}

function DemoPicker() {
  // Read once and kept, so the choice goes on with the same session while the screen stands.
  // Without a session it offers the colours, with none chosen.
  const [session] = useState(getAttributePickerSession)
  const { globalColors, globalSizes } = useAttributeStore()
  const offered: readonly AttributeItem[] = session?.type === 'size' ? globalSizes : globalColors
  const [chosenIds, setChosenIds] = useState<readonly string[]>(
    () => session?.selected.map(({ id }) => id) ?? [],
  )
  // Leaving without the button unmounts the screen too, and null then tells that nothing was
  // chosen.
  useEffect(() => () => resolveAttributePicker(null), [])
  // The answer must come before goBack, since leaving answers null. It follows the order of the
  // offered list, not of the taps.
  const answer = () => {
    resolveAttributePicker(offered.filter(({ id }) => chosenIds.includes(id)))
    goBack()
  }
  return (
    <View style={{ gap: Spacing.lg, padding: Spacing.lg }}>
      <PillChips
        multiple
        value={chosenIds}
        onChange={setChosenIds}
        options={offered.map(({ id, name }) => ({
          value: id,
          label: name,
          disabled: session?.lockedIds.includes(id),
        }))}
      />
      <ActionButton onPress={answer}>确定</ActionButton>
    </View>
  )
}
