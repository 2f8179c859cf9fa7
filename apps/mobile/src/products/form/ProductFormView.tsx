import { isDefaultSkuByFields } from '@corvane/shared/catalog'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { InlineEditProvider, useInlineEditController } from '../../cart/ui/edit/InlineEditContext'
import { useProductImageUpload } from '../../cart/ui/image/useProductImageUpload'
import { OfflineNote } from '../../ui/business/OfflineNote'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import type { SmartVoiceInputHandle } from '../../ui/inputs/SmartVoiceInput'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../ui/navigation/useUnsavedChanges'
import { Spacing } from '../../ui/tokens'
import { useOffSaleQuestion } from '../useOffSaleQuestion'
import { ProductDraftScreenAgentHost } from './agent/ProductDraftScreenAgentHost'
import { BarcodeDuplicateNoticeDialog } from './BarcodeDuplicateNoticeDialog'
import type { ProductFormStart } from './formStart'
import { IdentityCard } from './IdentityCard'
import { forgetForm, keepForm, takeUpForm } from './keptForm'
import { MoreCard } from './MoreCard'
import { productFormMatrixHost, productFormModeProfile, productFormSubmitLabel } from './modes'
import { PricingCard } from './PricingCard'
import { PRODUCT_IMAGE_LIMIT } from './schema'
import { useDuplicateNotices } from './useDuplicateNotices'
import { useProductForm } from './useProductForm'
import { useSaveProduct } from './useSaveProduct'

export function ProductFormView({ start: opened }: { readonly start: ProductFormStart }) {
  const navigation = useMainNavigation()
  const { mode = 'standalone', returnToCartScene } = useRouteParams('ProductCreateEdit') ?? {}
  const [start] = useState(() => takeUpForm(opened))
  const { target } = start
  const profile = productFormModeProfile(mode)
  const stored = target.kind === 'stored' ? target.product : undefined
  const host = productFormMatrixHost(profile, stored !== undefined)

  const form = useProductForm(start, host)
  const { values } = form
  const photo = useProductImageUpload(async (image) => {
    form.change({ images: [...values.images, image].slice(0, PRODUCT_IMAGE_LIMIT) })
  })
  const notices = useDuplicateNotices({
    mode,
    cartItemId: 'draft' in target ? target.draft.cartItemId : undefined,
    storedProductId: stored?.productBusinessId,
  })
  useEffect(() => {
    if (form.hasChanges) keepForm(opened, form.readTyped())
  })
  useEffect(() => () => forgetForm(opened), [opened])
  const mayTakeOffSale = useOffSaleQuestion()
  const allowLeaving = useUnsavedChanges(form.hasChanges)
  const edits = useInlineEditController()
  const code = useRef<SmartVoiceInputHandle>(null)
  const ratio = useRef<SmartVoiceInputHandle>(null)

  const { isSaving, save } = useSaveProduct({
    target,
    form,
    returnToCartScene,
    async settle() {
      edits.finalizeAllEditors()
      await photo.waitForUpload()
    },
    async confirmIsValid() {
      const errors = form.check()
      const { values: typed } = form.readForSaving()
      const isCodeFree = errors.code === undefined && (await notices.checkCode(typed.code))
      if (!isCodeFree) code.current?.focus()
      else if (errors.packRatio) ratio.current?.focus()
      if (!isCodeFree || Object.keys(errors).length > 0) return false
      // On a phone the button is pressed without leaving the field.
      const isNewBarcode = typed.barcode !== stored?.values.barcode
      if (isNewBarcode && !(await notices.checkBarcode(typed.barcode))) return false
      const goesOffSale = stored?.values.status === 'active' && typed.status === 'inactive'
      return !goesOffSale || mayTakeOffSale('single', [stored.productBusinessId])
    },
    onSaved() {
      allowLeaving()
      navigation.goBack()
    },
  })
  const label = productFormSubmitLabel(profile, {
    isSaving,
    isEditing: form.isEditing,
    returnToCartScene,
  })
  return (
    <InlineEditProvider controller={edits}>
      <KeyboardSafeFormScreen
        contentContainerStyle={styles.content}
        reportVoiceFabDock={profile.isCartDraft}
        footer={
          <DetailFooter
            primaryAction={{
              label: photo.uploading ? '图片上传中…' : label,
              onPress: edits.runUnlessRefused(() => void save()),
              disabled: isSaving,
            }}
          />
        }
      >
        {!profile.isCartDraft && <OfflineNote />}
        <IdentityCard
          form={form}
          photo={photo}
          codeRef={code}
          codeMessage={notices.codeMessage}
          onCodeChange={notices.forgetCode}
          onCodeEnd={notices.checkCode}
        />
        <PricingCard
          title={profile.pricingSectionTitle}
          form={form}
          host={host}
          isSingleLocked={stored?.skus.some((sku) => !isDefaultSkuByFields(sku)) ?? false}
          hasOpeningStock={profile.inventoryMode === 'opening-stock'}
          ratioRef={ratio}
        />
        <MoreCard
          form={form}
          isCartDraft={profile.isCartDraft}
          onBarcodeChange={notices.forgetBarcode}
          onBarcodeEnd={(barcode) => void notices.checkBarcode(barcode)}
        />
      </KeyboardSafeFormScreen>
      {'draft' in target && (
        <ProductDraftScreenAgentHost
          screenId={profile.isSalesDraft ? 'salesDraft' : 'purchaseDraft'}
          productBusinessId={target.draft.productBusinessId}
          form={form}
          setCode={(typed) => {
            form.change({ code: typed })
            notices.forgetCode()
            void notices.checkCode(typed)
          }}
          saveLabel={label}
          save={save}
          beforeTranscript={edits.finalizeAllEditors}
        />
      )}
      <BarcodeDuplicateNoticeDialog
        notice={notices.barcodeNotice}
        onAcknowledge={notices.acknowledgeBarcode}
      />
    </InlineEditProvider>
  )
}

const styles = StyleSheet.create({ content: { paddingVertical: Spacing.md } })
