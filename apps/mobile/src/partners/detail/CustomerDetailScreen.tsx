/*
 * Shows one customer: the record is read by the id in the route, and once it is there the goods,
 * money and profile views are built around it. usePartnerDetailTabs supplies the state and data of
 * the shell, while this code adds the profile cards, the receipt action and the statement button
 * in the header. The walk-in customer, told by the phone number, is treated apart throughout: no
 * receipt, no opening balance, no WeChat card, no deletion and no statement.
 */
import { isWalkInCustomerPhone } from '@corvane/shared/records'
import { navigateToReceiptWithHandoff } from '../../handoff/navigate'
import { usePermissionCheck } from '../../services/rights/rights'
import { canCreateStandaloneReceipt } from '../../services/rights/writePermissions'
import { useAppSession } from '../../services/session/useAppSession'
import { PageContainer } from '../../ui/containers/PageContainer'
import { formatDate } from '../../ui/dates'
import { useHeaderAction } from '../../ui/header/useHeaderAction'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import type { PartnerStatement } from '../data/statement'
import { useCustomerRecord } from '../data/usePartnerRecord'
import { useShareStatement } from '../sharing/useShareStatement'
import { CustomerWechatCard } from '../wechat/CustomerWechatCard'
import { CustomerInsightsCard } from './CustomerInsightsCard'
import { CustomerTagsCard } from './CustomerTagsCard'
import { PartnerBaseInfoPreview } from './PartnerBaseInfoPreview'
import { PartnerDeleteButton } from './PartnerDeleteButton'
import { PartnerDetailPage } from './PartnerDetailPage'
import { PartnerDetailShell } from './PartnerDetailShell'
import { PartnerProfileActionCard } from './PartnerProfileActionCard'
import { usePartnerDetailTabs } from './usePartnerDetailTabs'
import type { PartnerDetailViewState } from './usePartnerDetailViewState'

export function CustomerDetailScreen() {
  const { customerId } = useRouteParams('CustomerDetail')
  return (
    <PartnerDetailPage subject="客户" record={useCustomerRecord(customerId)}>
      {(customer) => <CustomerDetail customer={customer} />}
    </PartnerDetailPage>
  )
}

/**
 * Derived from what the hook yields, without undefined, so the type follows the record when its
 * fields change.
 */
type Customer = NonNullable<ReturnType<typeof useCustomerRecord>['value']>

/**
 * A component of its own because its hooks need a customer that exists. PartnerDetailPage calls
 * its children function once the record has a value, so nothing here has to handle a missing one.
 */
function CustomerDetail({ customer }: { readonly customer: Customer }) {
  const navigation = useMainNavigation()
  const { tenantId } = useAppSession()
  const { checkPermission } = usePermissionCheck()
  const { id: customerId, name, phone } = customer
  // The const assertion keeps 'customer' a literal type; as a plain string it would not fit where
  // 'customer' or 'supplier' is asked for.
  const partner = { partnerType: 'customer', partnerId: customerId, partnerName: name } as const
  const { view, statement, shell } = usePartnerDetailTabs(partner)
  // Opens the receipt with this customer already handed over, so that id, name and phone need not
  // be chosen again.
  const receive = () =>
    navigateToReceiptWithHandoff(navigation, {
      mode: 'replace',
      customer: { id: customerId, name, phone },
    })
  // Takes the view and the statement from the same hook call that feeds the shell, so the header
  // button follows what the tabs show.
  useStatementButton(customer, view, statement)
  // All sales without a name share this customer: it stays, and owes nothing of its own.
  const isWalkIn = isWalkInCustomerPhone(phone)
  // Both conditions must hold. Otherwise onSettle becomes undefined and PartnerMoneyTab draws no
  // settle button. In the shell's props it stands after the spread of shell.money, so it replaces
  // an onSettle that may come from there.
  const canReceive = !isWalkIn && canCreateStandaloneReceipt(checkPermission)
  return (
    <PageContainer>
      <PartnerDetailShell
        {...shell}
        money={{ ...shell.money, onSettle: canReceive ? receive : undefined }}
        profileContent={
          <>
            <PartnerProfileActionCard
              canEdit={checkPermission('customer.edit')}
              onEdit={() => navigation.navigate('CustomerCreate', { customerId })}
              onAdjustOpening={
                isWalkIn
                  ? undefined
                  : () =>
                      navigation.navigate('OpeningBalanceAdjustment', {
                        partnerType: 'customer',
                        partnerId: customerId,
                      })
              }
            />
            <PartnerBaseInfoPreview
              defaultExpanded
              primaryField={{ label: '手机号', value: isWalkIn ? '' : phone }}
              fields={[
                { label: '手机', value: customer.mobile },
                { label: '邮箱', value: customer.email },
                { label: '地址', value: customer.address },
                { label: '生日', value: customer.birthday && formatDate(customer.birthday) },
                { label: '会员号', value: customer.memberNo },
                { label: '备注', value: customer.remark },
              ]}
            />
            <CustomerTagsCard tags={customer.tags} />
            <CustomerInsightsCard tenantId={tenantId} customerId={customerId} />
            {!isWalkIn && <CustomerWechatCard customerId={customerId} customerName={name} />}
            {!isWalkIn && checkPermission('customer.delete') && (
              <PartnerDeleteButton partner={partner} />
            )}
          </>
        }
      />
    </PageContainer>
  )
}

/** 对账单, in the header while the account is shown. */
function useStatementButton(
  customer: Customer,
  { activeView, dateRange }: PartnerDetailViewState,
  statement: PartnerStatement | undefined,
): void {
  const { isSharing, shareStatement } = useShareStatement(customer)
  // The account of all sales without a name is nobody's to read.
  const isShown = activeView === 'money' && !isWalkInCustomerPhone(customer.phone)
  // Does nothing while there is no statement. The void marks the promise as deliberately not
  // awaited.
  const share = () => statement && void shareStatement(statement, dateRange)
  // The hook is called even when the button is not wanted, with undefined for a label, because a
  // hook may not be called conditionally. The button is disabled during sharing, so a second press
  // does not start another share.
  useHeaderAction(isShown ? '对账单' : undefined, share, { isDisabled: isSharing || !statement })
}
