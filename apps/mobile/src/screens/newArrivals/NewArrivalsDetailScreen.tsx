/*
 * Shows one post with its pictures, facts and shop, and offers a call to the shop or, to its
 * author, the way to the edit form. The post comes from a query keyed by its id and is fetched
 * again through the focus hook, so changes made in the form can show on return. Opening the page
 * also reports a view, apart from the query. One list of images feeds both the carousel and the
 * full preview.
 */
import { mediaAssetToReference } from '@corvane/shared/records'
import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { createLogger } from '../../log/logger'
import { openLink } from '../../platform/openLink'
import { useImagePreviewStore } from '../../services/imagePreview/imagePreviewStore'
import { usePermission } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { AppText } from '../../ui/AppText'
import { PageContainer } from '../../ui/containers/PageContainer'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { useHeaderAction } from '../../ui/header/useHeaderAction'
import { heading } from '../../ui/heading'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { contentColumn } from '../../ui/layout/contentColumn'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { ImageCarousel } from './ImageCarousel'
import { postsApi } from './postsApi'
import { newArrivalsQueryKeys } from './queryKeys'

const logger = createLogger('NewArrivalsDetail')

export function NewArrivalsDetailScreen() {
  const { postId } = useRouteParams('NewArrivalsDetail')
  const navigation = useMainNavigation()
  const { userId } = useAppSession()
  const mayPublish = usePermission('new_arrivals.create')
  const { width, height } = useWindowDimensions()
  const {
    data: post,
    isError,
    refetch,
  } = useQuery({
    queryKey: newArrivalsQueryKeys.detail(postId),
    // The edit form loads the same post under its own key, so a refetch here doesn't touch a form
    // being filled in.
    queryFn: () => postsApi.getPost(postId),
  })
  useRefreshOnFocus(() => void refetch())
  // Depends on the post id alone, so refetching the post doesn't report another view. A failure is
  // only logged, since the page can be read without the count.
  useEffect(() => {
    postsApi
      .recordView(postId)
      .catch((error: unknown) => logger.warn('A view could not be counted', error))
  }, [postId])
  // Being the author isn't enough, the permission to publish is needed too. While the post loads
  // there is no author to compare, so the edit action appears only once the data is there.
  const isOwn = mayPublish && post?.createdBy === userId
  // The hook is called on each render, with no label when there is nothing to offer, because hooks
  // can't be skipped. For the same reason the early returns for error and loading come after it.
  useHeaderAction(isOwn ? '编辑' : undefined, () =>
    navigation.navigate('NewArrivalsCreate', { postId }),
  )
  if (isError) return <LoadFailedView needsNetwork onRetry={() => void refetch()} />
  if (!post) return <LoadingView />

  // The carousel reports an index and the preview opens this same array at it, so order and length
  // must stay the same for both. The access context names the post through which the pictures are
  // read.
  const images = post.mediaAssets.map((asset) => ({
    uri: '',
    mediaRef: mediaAssetToReference(asset),
    accessContext: { kind: 'new-arrival', postId } as const,
  }))
  // The phone comes first, and the mobile number is used only if the phone is null or undefined.
  const number = post.contact.phone ?? post.contact.mobile
  // Absent facts are dropped before joining, so no stray separator is left: without a marketplace,
  // the line is just the category and the views. A count of 0 stays, because it is already part of
  // a text here.
  const facts = [post.marketplace, post.category, `${post.viewCount} 次浏览`].filter(Boolean)
  // The carousel is at most 60 percent of the window high. A window of 390 by 844 gives min(390,
  // 506.4) = 390, a square; turned on its side it gives min(844, 234) = 234, which leaves room for
  // the text.
  return (
    <PageContainer hasFooterActions={number !== undefined}>
      <ScrollView contentContainerStyle={[contentColumn, styles.page]}>
        <ImageCarousel
          images={images}
          height={Math.min(width, height * 0.6)}
          onImagePress={(index) => useImagePreviewStore.getState().openPreview(images, index)}
        />
        <View style={styles.card}>
          <AppText role="title" {...heading(2)} style={styles.title}>
            {post.title}
          </AppText>
          <AppText role="label" style={styles.muted}>
            {facts.join(' · ')}
          </AppText>
          {post.description && <AppText role="body">{post.description}</AppText>}
        </View>
        <View style={styles.card}>
          <AppText role="body" style={styles.title}>
            {post.shopName}
          </AppText>
          {post.shopAddress && (
            <AppText role="label" style={styles.muted}>
              {post.shopAddress}
            </AppText>
          )}
        </View>
      </ScrollView>
      {number && !isOwn && (
        <DetailFooter
          primaryAction={{ label: '拨打电话', onPress: () => void openLink(`tel:${number}`) }}
        />
      )}
    </PageContainer>
  )
}

const styles = StyleSheet.create({
  page: { gap: Spacing.md, paddingBottom: Spacing.xl },
  card: {
    gap: Spacing.sm,
    marginHorizontal: Spacing.lg,
    padding: Spacing.lg,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
  },
  title: { fontWeight: '600' },
  muted: { color: Colors.text.secondary },
})
