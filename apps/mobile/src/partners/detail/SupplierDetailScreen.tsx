/*
 * Shows one supplier's page for the `supplierId` of the route. The outer component loads the
 * record and hands it to `PartnerDetailPage`, whose render function builds the inner component
 * from the supplier it is given. That one takes the state of the tabs from `usePartnerDetailTabs`,
 * spreads it into the shell and adds what is particular to this page: the way to pay, and the
 * profile with its base data, edit actions and delete button. Rights decide which actions are
 * offered and whether phone numbers are formatted as allowed.
 */
import { formatSensitiveValue } from '@corvane/shared/records'
import { navigateToPaymentWithHandoff } from '../../handoff/navigate'
import { usePermissionCheck } from '../../services/rights/rights'
import { canCreatePayment } from '../../services/rights/writePermissions'
import { PageContainer } from '../../ui/containers/PageContainer'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { useSupplierRecord } from '../data/usePartnerRecord'
import { PartnerBaseInfoPreview } from './PartnerBaseInfoPreview'
import { PartnerDeleteButton } from './PartnerDeleteButton'
import { PartnerDetailPage } from './PartnerDetailPage'
import { PartnerDetailShell } from './PartnerDetailShell'
import { PartnerProfileActionCard } from './PartnerProfileActionCard'
import { usePartnerDetailTabs } from './usePartnerDetailTabs'

export function SupplierDetailScreen() {
  const { supplierId } = useRouteParams('SupplierDetail')
  return (
    <PartnerDetailPage subject="供应商" record={useSupplierRecord(supplierId)}>
      {(supplier) => <SupplierDetail supplier={supplier} />}
    </PartnerDetailPage>
  )
}

/**
 * The record without its empty case, so the inner component can read the supplier's fields without
 * checking for a missing supplier.
 */
type Supplier = NonNullable<ReturnType<typeof useSupplierRecord>['value']>

function SupplierDetail({ supplier }: { readonly supplier: Supplier }) {
  const navigation = useMainNavigation()
  const { checkPermission } = usePermissionCheck()
  const { id: supplierId, name: supplierName } = supplier
  // `as const` keeps `partnerType` the literal 'supplier'. Widened to string it would not fit the
  // union that `usePartnerDetailTabs` takes.
  const partner = {
    partnerType: 'supplier',
    partnerId: supplierId,
    partnerName: supplierName,
  } as const
  const { shell } = usePartnerDetailTabs(partner)
  const pay = () =>
    navigateToPaymentWithHandoff(navigation, { mode: 'replace', supplierId, supplierName })
  // One right governs both editing and the delete button.
  const canManage = checkPermission('goods.purchase.manage_supplier')
  // Both call sites put `&&` before it, so a null or empty number goes to the preview as it is and
  // doesn't pass through the formatter.
  const phoneOf = (phone: string | null) =>
    formatSensitiveValue({
      kind: 'phone',
      allowed: checkPermission('sensitive.supplier.phone'),
      value: phone,
    })
  return (
    <PageContainer>
      <PartnerDetailShell
        {...shell}
        money={{ ...shell.money, onSettle: canCreatePayment(checkPermission) ? pay : undefined }}
        profileContent={
          <>
            <PartnerProfileActionCard
              canEdit={canManage}
              onEdit={() => navigation.navigate('SupplierCreate', { supplierId })}
              onAdjustOpening={() =>
                navigation.navigate('OpeningBalanceAdjustment', {
                  partnerType: 'supplier',
                  partnerId: supplierId,
                })
              }
            />
            <PartnerBaseInfoPreview
              defaultExpanded
              primaryField={{ label: '联系人', value: supplier.contact }}
              fields={[
                { label: '手机号', value: supplier.phone && phoneOf(supplier.phone) },
                { label: '手机', value: supplier.mobile && phoneOf(supplier.mobile) },
                { label: '邮箱', value: supplier.email },
                { label: '地址', value: supplier.address },
                { label: '开户行', value: supplier.bankName },
                { label: '银行账号', value: supplier.bankAccount },
                { label: '备注', value: supplier.remark },
              ]}
            />
            {canManage && <PartnerDeleteButton partner={partner} />}
          </>
        }
      />
    </PageContainer>
  )
}
