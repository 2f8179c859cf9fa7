/*
 * Two plain pages to show in place of a partner's details: one while loading, one with a message
 * in the middle when there is no partner to show. Neither holds state or loads anything; the
 * choice between them is the caller's.
 */
import { StyleSheet } from 'react-native'
import { AppText } from '../../ui/AppText'
import { PageContainer } from '../../ui/containers/PageContainer'
import { LoadingView } from '../../ui/LoadingView'
import { Colors, Spacing } from '../../ui/tokens'

export function PartnerDetailLoadingState() {
  return (
    <PageContainer>
      <LoadingView />
    </PageContainer>
  )
}

/**
 * The caller supplies the wording, so the same page serves customers and suppliers.
 */
export function PartnerDetailNotFoundState({ message }: { readonly message: string }) {
  return (
    <PageContainer contentContainerStyle={styles.page}>
      <AppText role="title" style={styles.message}>
        {message}
      </AppText>
    </PageContainer>
  )
}

const styles = StyleSheet.create({
  page: { alignItems: 'center', justifyContent: 'center', padding: Spacing.xl },
  message: { color: Colors.error.main, fontWeight: '700', textAlign: 'center' },
})
