/*
 * Runs a small two-screen navigator inside a gallery card, so the header buttons sit in a real
 * header. The first screen offers the buttons and reports the last one pressed, and the quick jump
 * in its header opens the second screen, which prints the parameter it received. The gallery's
 * offline state reaches the add-product button through a hook.
 */
import {
  NavigationContainer,
  NavigationIndependentTree,
  type RouteProp,
} from '@react-navigation/native'
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { HeaderActionRow } from '../header/HeaderActionRow'
import { HeaderActionTextButton } from '../header/HeaderActionTextButton'
import { HeaderAddProductButton } from '../header/HeaderAddProductButton'
import { HeaderDangerActionButton } from '../header/HeaderDangerActionButton'
import { QuickJumpButton } from '../header/QuickJumpButton'
import { Colors, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'
import { useGalleryOffline } from './useGalleryOffline'

/**
 * The index signature is needed because an interface, unlike a type alias, does not otherwise
 * match the string-keyed parameter map that React Navigation's types expect.
 */
interface Screens {
  readonly Buttons: undefined
  readonly DocumentCenter: { readonly initialTab: string }
  [name: string]: object | undefined
}

/**
 * Created once per module. Creating it during a render would make a new component type each time,
 * remounting the navigator and losing its history.
 */
const Stack = createNativeStackNavigator<Screens>()

/** The buttons in a navigation header of their own, so that the jump really jumps. */
export function HeaderSection() {
  // The independent tree allows a container within the app's own one, which React Navigation
  // otherwise rejects with an error. Turning documentTitle off keeps these screens from renaming
  // the browser tab on the web.
  return (
    <GalleryCard title="页眉按钮">
      <View style={styles.frame}>
        <NavigationIndependentTree>
          <NavigationContainer documentTitle={{ enabled: false }}>
            <Stack.Navigator>
              <Stack.Screen
                name="Buttons"
                component={HeaderButtons}
                options={{
                  title: '采购',
                  // The value purchase travels as a route parameter, so after the jump the second
                  // screen reads 标签：purchase.
                  headerRight: () => (
                    <HeaderActionRow>
                      <QuickJumpButton
                        targetRoute="DocumentCenter"
                        params={{ initialTab: 'purchase' }}
                      />
                    </HeaderActionRow>
                  ),
                }}
              />
              <Stack.Screen
                name="DocumentCenter"
                component={DocumentCenter}
                options={{ title: '单据中心' }}
              />
            </Stack.Navigator>
          </NavigationContainer>
        </NavigationIndependentTree>
      </View>
    </GalleryCard>
  )
}

function HeaderButtons() {
  const [last, setLast] = useState('尚未点击')
  const isOffline = useGalleryOffline()
  // Returns a handler rather than being one: press('保存') runs during render, and the function it
  // returns sets the text to 点击了保存 when the button is pressed.
  const press = (name: string) => () => setLast(`点击了${name}`)
  return (
    <View style={styles.content}>
      <HeaderActionRow>
        <HeaderActionTextButton label="保存" onPress={press('保存')} />
        <HeaderActionTextButton label="停用" disabled onPress={press('停用')} />
        <HeaderAddProductButton blocked={isOffline} onPress={press('加新品')} />
        <QuickJumpButton iconName="Printer" accessibilityLabel="打印" onPress={press('打印')} />
      </HeaderActionRow>
      <HeaderActionRow>
        <HeaderDangerActionButton onPress={press('作废')} />
        <HeaderDangerActionButton icon="Trash" onPress={press('删除')} />
        <HeaderDangerActionButton label="撤销" onPress={press('撤销')} />
      </HeaderActionRow>
      <AppText role="meta">{last}</AppText>
    </View>
  )
}

function DocumentCenter({ route }: { readonly route: RouteProp<Screens, 'DocumentCenter'> }) {
  return <AppText role="body">{`标签：${route.params.initialTab}`}</AppText>
}

/**
 * The navigator fills its parent, so the frame has to supply a fixed height inside the scrolling
 * page.
 */
const styles = StyleSheet.create({
  frame: { height: 260, borderWidth: 1, borderColor: Colors.border.light },
  content: { gap: Spacing.lg, padding: Spacing.md, alignItems: 'flex-start' },
})
