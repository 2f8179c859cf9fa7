import { ScrollView, StyleSheet, View } from 'react-native'
import { PageContainer } from '../../ui/containers/PageContainer'
import { Spacing } from '../../ui/tokens'
import { AccountCard } from './AccountCard'
import { ShopCard } from './ShopCard'
import { SyncCard } from './SyncCard'

/** Where the user is, whether their work has reached the others, and the way out. */
export function HomeScreen() {
  return (
    <PageContainer>
      <ScrollView contentContainerStyle={styles.content}>
        <View style={styles.column}>
          <SyncCard />
          <ShopCard />
          <AccountCard />
        </View>
      </ScrollView>
    </PageContainer>
  )
}

const styles = StyleSheet.create({
  content: { alignItems: 'center', paddingVertical: Spacing.lg },
  column: { width: '100%', maxWidth: 960 },
})
