/*
 * Shows the loading, failed, empty and no-access states. Reading plays a request whose first
 * attempt fails and whose second succeeds, driven by a timer alone. The empty state takes the
 * network from the gallery's offline context, and its buttons answer with an alert.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { showAlert } from '../../platform/alert'
import { AppText } from '../AppText'
import { EmptyState } from '../business/EmptyState'
import { LoadFailedView } from '../LoadFailedView'
import { LoadingView } from '../LoadingView'
import { NoAccessState } from '../permissions/NoAccessState'
import { GalleryCard } from './GalleryCard'
import { useGalleryOffline } from './useGalleryOffline'

export function StatesSection() {
  return (
    <>
      <GalleryCard title="加载：第一次失败">
        <View style={styles.place}>
          <Reading />
        </View>
      </GalleryCard>
      <GalleryCard title="空状态">
        <NoProducts />
        <EmptyState icon="Search" title="未找到商品" description="试试其他搜索词" />
      </GalleryCard>
      <NoAccessState onGoBack={say('返回')} style={styles.page} />
    </>
  )
}

const READING_TIME = 600

/**
 * Compares two counters instead of keeping a status. Attempt 1 with 0 answered shows loading;
 * after 600 ms 1 is answered and the failure appears. Retry sets attempt 2, which is again ahead
 * of the answer, so loading returns until the text replaces it.
 */
function Reading() {
  const [attempt, setAttempt] = useState(1)
  const [answered, setAnswered] = useState(0)
  useEffect(() => {
    const timer = setTimeout(() => setAnswered(attempt), READING_TIME)
    // Without this, a timer would still fire after the section has been left.
    return () => clearTimeout(timer)
  }, [attempt])
  if (answered < attempt) return <LoadingView />
  if (attempt === 1) return <LoadFailedView onRetry={() => setAttempt(2)} />
  return <AppText role="body">黑色衬衫 A1024</AppText>
}

function NoProducts() {
  const isOffline = useGalleryOffline()
  return (
    <EmptyState
      icon="Products"
      title="还没有商品"
      description="添加商品后，就可以在这里查看库存和价格，开单时也能直接选款。"
      actions={[
        {
          label: '新建商品',
          primary: true,
          blocked: isOffline,
          onPress: say(isOffline ? '联网后才能新建商品' : '新建商品'),
        },
        { label: '扫码', icon: 'ScanBarcode', onPress: say('扫码') },
      ]}
    />
  )
}

/**
 * Returns a handler and shows nothing yet, so it can be called during render.
 */
function say(title: string) {
  return () => void showAlert({ title })
}

const styles = StyleSheet.create({ place: { height: 160 }, page: { minHeight: 420 } })
