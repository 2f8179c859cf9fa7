/*
 * Lays out the first page as one scrolling column: the name and its subtitle, then the database
 * card above the device card. Both cards fetch their own state, so nothing is passed to them.
 */
import { ScrollView, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { DatabaseCard } from './DatabaseCard'
import { DeviceCard } from './DeviceCard'
import { look } from './look'

export function FirstPage() {
  const insets = useSafeAreaInsets()
  return (
    <ScrollView
      contentContainerStyle={[
        look.page,
        { paddingTop: insets.top + 16, paddingBottom: insets.bottom + 16 },
      ]}
    >
      <View style={look.column}>
        <View style={look.header}>
          <Text role="heading" aria-level={1} style={look.name}>
            澄序
          </Text>
          <Text style={look.quiet}>服装店的进销存</Text>
        </View>
        <View style={look.cards}>
          <DatabaseCard />
          <DeviceCard />
        </View>
      </View>
    </ScrollView>
  )
}
