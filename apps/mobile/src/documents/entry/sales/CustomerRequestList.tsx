/*
 * Lists the customer requests waiting for this shop and lets a clerk take one into the sale or
 * dismiss it. The rows come from a query that runs only while the device is online, and a failed
 * take or a dismissal fetches them again. Taking a request hands it to takeCustomerRequest and, on
 * success, tells the parent through onTaken. One note above the rows covers the loading, offline,
 * failed and empty states.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import type { CustomerOrderRequestListItem } from '@corvane/shared/records'
import { useQuery } from '@tanstack/react-query'
import { View } from 'react-native'
import { useDatabase } from '../../../database/DatabaseProvider'
import { showAlert } from '../../../platform/alert'
import { attempt } from '../../../services/errors/attempt'
import { useIsDeviceOffline } from '../../../services/offline/useIsDeviceOffline'
import { useClerk } from '../../../services/rights/useClerk'
import { askIfSure } from '../../../ui/alerts/askIfSure'
import { ActionButton } from '../../../ui/business/ActionButton'
import { formatDateTime } from '../../../ui/dates'
import { confirmReplacedSale } from './confirmReplacedSale'
import { OFFLINE_CUSTOMER_ORDER_LIST_MESSAGE, takeCustomerRequest } from './customerRequest'
import { completeCustomerRequest, fetchCustomerRequests } from './customerRequestApi'
import { WaitingListNote } from './WaitingListNote'
import { WaitingOrderRow } from './WaitingOrderRow'

/** What customers have asked for, until somebody of the shop takes it up. */
export function CustomerRequestList({ onTaken }: { readonly onTaken: () => void }) {
  const database = useDatabase()
  const clerk = useClerk()
  const isOffline = useIsDeviceOffline()
  // The tenant and shop are part of the key, so another shop's requests aren't shown from the
  // cache. With a stale time of zero, cached rows count as outdated at once and a new mount
  // fetches again. Coming back online enables the query.
  const {
    data: requests = [],
    isPending,
    isError,
    refetch,
  } = useQuery({
    queryKey: ['customer-orders', clerk.tenantId, clerk.shopId],
    queryFn: fetchCustomerRequests,
    enabled: !isOffline,
    staleTime: 0,
  })
  // A refused take is a returned value with ok false, not an exception; thrown errors go to
  // attempt under its failure title.
  const take = ({ requestId }: CustomerOrderRequestListItem) =>
    attempt('取单失败', async () => {
      // The question about replacing the current sale is passed as a callback, which leaves it to
      // takeCustomerRequest whether and when to ask.
      const taken = await takeCustomerRequest(requestId, { database, ...clerk }, () =>
        confirmReplacedSale(database, clerk, requestId),
      )
      // Success may bring a reminder and refusal brings its reason. The alert isn't awaited, so
      // the parent is told, or the list refreshed, while it is still open.
      const message = taken.ok ? taken.reminderMessage : taken.message
      if (message) void showAlert({ title: '取单', message })
      if (taken.ok) onTaken()
      else await refetch()
    })
  const dismiss = ({ requestId, customerName }: CustomerOrderRequestListItem) =>
    attempt('忽略失败', async () => {
      // Dismissal completes the request without making a sale, hence the question first.
      // Refetching follows the completed call, so the new list can reflect it.
      const isSure = await askIfSure({
        title: `忽略${customerName}的下单？`,
        message: '它不再出现在取单列表里，也不会开单。',
        answer: '忽略',
      })
      if (!isSure) return
      await completeCustomerRequest(requestId)
      await refetch()
    })

  // Offline comes before error, because a query that failed earlier can still be in its error
  // state when the connection drops. The text is used only when the list counts as empty, and a
  // disabled query without data stays pending, which is why loading is also tied to being online.
  const note = isOffline
    ? OFFLINE_CUSTOMER_ORDER_LIST_MESSAGE
    : isError
      ? '客户下单未能读取'
      : '没有客户下单'
  return (
    <View>
      <WaitingListNote
        isLoading={!isOffline && isPending}
        isEmpty={isOffline || requests.length === 0}
        emptyText={note}
      />
      {isError && !isOffline && (
        <ActionButton variant="outline" size="small" onPress={() => void refetch()}>
          重试
        </ActionButton>
      )}
      {!isOffline &&
        requests.map((request) => (
          <WaitingOrderRow
            key={request.requestId}
            title={`${request.customerName} · ${request.itemCount}款 · ${formatCurrencyCompact(request.totalAmount)}`}
            meta={describeRequest(request, clerk.userId)}
            remark={request.remark}
            onTake={() => take(request)}
            removeLabel="忽略"
            onRemove={() => dismiss(request)}
          />
        ))}
    </View>
  )
}

/**
 * Builds the row's second line. With 12 pieces and a colleague's claim that ends in five minutes,
 * it gives "12件", the time of submission and "同事正在开单", the last using the colleague's name if
 * there is one.
 */
function describeRequest(request: CustomerOrderRequestListItem, userId: string): string {
  const { totalQuantity, submittedAt, claimedBy, claimedByName = '同事', claimExpiresAt } = request
  // A claim counts only until it expires; one without an expiry, or with an unreadable date,
  // counts as not held. The clock is read during rendering, so the mark goes away at the next
  // render after expiry.
  const isHeld = claimExpiresAt !== undefined && Date.parse(claimExpiresAt) > Date.now()
  // The clerk's own claim isn't shown, since the mark is there to warn about somebody else.
  const holder = isHeld && claimedBy !== userId ? [`${claimedByName}正在开单`] : []
  const submitted = formatDateTime(Date.parse(submittedAt))
  return [`${totalQuantity}件`, submitted, ...holder].join(' · ')
}
