/*
 * Warns, inside the void dialog, about goods or returns that the void would get wrong. The caller
 * picks a topic, which decides the query, the heading and the text for a failed read; the query's
 * names are then listed under the heading. Without names nothing is shown.
 */
import { StyleSheet, View } from 'react-native'
import { defer, of } from 'rxjs'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useObservable } from '../../../queries/useObservable'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { AppText } from '../../../ui/AppText'
import { listShown } from '../../../ui/alerts/listShown'
import { Colors, Spacing } from '../../../ui/tokens'
import {
  readCountedGoods,
  readRecountedGoods,
  readReturnsSince,
  readUnknownGoods,
} from './goodsOfVoid'

const UNREAD_COUNTS = '之后的盘点未能读取，作废后请核对库存。'

/**
 * `recounted` is for a stocktake, whose goods keep the newer count; `counted` is for other
 * documents, after which the stock may be wrong.
 */
const NOTES = {
  recounted: {
    read: readRecountedGoods,
    title: '以下商品之后又盘点过，作废后库存不变，以新的盘点为准：',
    unread: UNREAD_COUNTS,
  },
  counted: {
    read: readCountedGoods,
    title: '以下商品之后盘点过，作废后库存可能不准，办完后请重新盘点：',
    unread: UNREAD_COUNTS,
  },
  returned: {
    read: readReturnsSince,
    title:
      '开单后退过同样的商品。退的是这单的货吗？是的话请先作废退货的单据，否则库存和账款会算两次：',
    unread: '退货的单据未能读取，作废前请到单据里核对。',
  },
  unknown: {
    read: readUnknownGoods,
    title: '以下商品已删除，这台设备上没有资料，新单里不会有：',
    unread: '商品资料未能读取，重开后请核对商品。',
  },
} as const

/** In the dialog that voids a document: what has become of its goods since. */
export function NoteOfVoid({
  about,
  billNo,
}: {
  readonly about: keyof typeof NOTES
  readonly billNo: string
}) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const { read, title, unread } = NOTES[about]
  // An empty bill number, the dialog's default, skips the query. The list starts empty, so no note
  // appears while reading.
  const { value: names, error } = useObservable<readonly string[]>(
    () => (billNo ? defer(() => read(database, { tenantId, shopId, billNo })) : of([])),
    [database, tenantId, shopId, billNo, read],
    [],
  )
  // A failed read must not look like an empty list, which would tell the user there is nothing to
  // check.
  if (error) return <AppText role="body">{unread}</AppText>
  if (names.length === 0) return null
  return (
    <View testID={`void-note-${about}`} style={styles.note}>
      <AppText role="body" style={styles.title}>
        {title}
      </AppText>
      <AppText role="body">{listShown(names)}</AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  note: { gap: Spacing.xs },
  title: { fontWeight: '600', color: Colors.text.primary },
})
