import { ScrollView, StyleSheet } from 'react-native'
import { PageContainer } from '../../ui/containers/PageContainer'
import { Spacing } from '../../ui/tokens'
import { AccountCard } from './AccountCard'
import { ShopCard } from './ShopCard'
import { ShopMenu } from './ShopMenu'
import { SyncCard } from './SyncCard'

/** Where the user is, whether their work has reached the others, and the way out. */
export function HomeScreen() {
  return (
    <PageContainer>
      <ScrollView contentContainerStyle={styles.content}>
        <ShopMenu />
        <SyncCard />
        <ShopCard />
        <AccountCard />
      </ScrollView>
    </PageContainer>
  )
}

const styles = StyleSheet.create({
  content: { paddingVertical: Spacing.lg },
})
