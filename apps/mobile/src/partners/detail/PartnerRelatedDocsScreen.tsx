/*
 * Lists a partner's documents in a period, all of them or those with one product. Two reads are
 * joined here: the statement yields the documents, and the goods tell which bill numbers belong to
 * the product. The list waits for both, and a tap opens the chosen document.
 */
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { useMemo } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import { useVisibleSalesCreator } from '../../screenData/lists/useVisibleSalesCreator'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { buildGoodsDocuments } from '../data/goodsDocuments'
import { seenItems } from '../data/statement'
import { usePartnerGoods, usePartnerStatement } from '../data/usePartnerAccount'
import { BusinessDocCard } from './BusinessDocCard'
import { openPartnerBusinessDoc } from './openDocument'
import { PeriodPage } from './PeriodPage'
import { usePartnerPeriod } from './usePartnerPeriod'

/** The documents of the time that moved goods, or those with one product. */
export function PartnerRelatedDocsScreen() {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const params = useRouteParams('PartnerRelatedDocs')
  const { partnerName, productBusinessId } = params
  // Used in the title only; the filter goes by productBusinessId. Without a code the title is just
  // the partner's name.
  const productCode = formatIdentifierCodeForDisplay(params.productCode)
  const period = usePartnerPeriod(params)
  const soldBy = useVisibleSalesCreator()
  const statement = usePartnerStatement(period)
  const goods = usePartnerGoods({ ...period, soldBy })
  const documents = useMemo(() => {
    // Undefined keeps the page from saying that there is nothing. Both reads are awaited, even
    // when no product was chosen and the goods are not needed for the result.
    if (!statement.data || !goods.data) return undefined
    const all = buildGoodsDocuments(seenItems(statement.data, soldBy))
    if (productBusinessId === undefined) return all
    const product = goods.data.products.find((row) => row.productBusinessId === productBusinessId)
    // With bills A1, A2 and A3 and a product on A1 and A3, those two remain. If the product is not
    // among the goods of the period, the test is undefined for each document and the list is
    // empty, not unfiltered.
    return all.filter(({ billNo }) => product?.billNos.has(billNo))
  }, [statement.data, goods.data, soldBy, productBusinessId])
  return (
    <PeriodPage
      partnerName={productCode ? `${partnerName} · ${productCode}` : partnerName}
      range={period.range}
      rows={documents}
      keyOf={({ id }) => id}
      countText={(count) => `${count} 笔单据`}
      emptyTitle="暂无数据"
      failed={statement.failed || goods.failed}
      onRetry={() => {
        // Either read can have set the failed flag, and the page does not know which, so both are
        // started again.
        statement.retry()
        goods.retry()
      }}
      renderRow={(document) => (
        <BusinessDocCard
          item={document}
          onPress={(item) => void openPartnerBusinessDoc({ database, navigation, ...period, item })}
        />
      )}
    />
  )
}
