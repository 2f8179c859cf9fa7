import { UNCATEGORIZED_CATEGORY_NAME } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay, PRODUCT_CODE_FIELD } from '@corvane/shared/recognition'
import { type Ref, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useProductCategories } from '../../screenData/products/useProductCategories'
import { useHangtagCaptureEnabled } from '../../services/settings/switches'
import { ChoiceRow } from '../../ui/choices/ChoiceRow'
import { DetailCard } from '../../ui/detail/DetailCard'
import { FormTextField } from '../../ui/dialogs/fields'
import { FieldNote } from '../../ui/inputs/FieldNote'
import type { SmartVoiceInputHandle } from '../../ui/inputs/SmartVoiceInput'
import { Spacing } from '../../ui/tokens'
import { ImageSection } from '../ImageSection'
import { CategoryDialog } from './CategoryDialog'
import { FieldButton } from './FieldButton'
import { canReadHangtags, captureHangtagCode } from './hangtagCode'
import { PRODUCT_IMAGE_LIMIT } from './schema'
import type { ProductForm } from './useProductForm'

export interface IdentityCardProps {
  readonly form: ProductForm
  readonly photo: { readonly uploading: boolean; readonly pickImage: () => void }
  readonly codeRef: Ref<SmartVoiceInputHandle>
  readonly codeMessage: string | null
  readonly onCodeChange: () => void
  readonly onCodeEnd: (code: string) => void
}

/** What the product is called, what it looks like, and where it belongs. */
export function IdentityCard({
  form: { values, errors, isEditing, change },
  photo,
  codeRef,
  codeMessage,
  onCodeChange,
  onCodeEnd,
}: IdentityCardProps) {
  const { categories } = useProductCategories()
  const [isChoosing, setChoosing] = useState(false)
  const codeError = errors.code ?? codeMessage
  const category = categories.find(({ id }) => id === values.categoryId)
  return (
    <DetailCard title="基本信息">
      <View style={styles.row}>
        <View style={styles.code}>
          <FormTextField
            ref={codeRef}
            label="款号"
            inputId="product-code"
            voicePurposeId={PRODUCT_CODE_FIELD}
            autoFocus={!isEditing && values.code === ''}
            autoCapitalize="characters"
            maxLength={LONGEST_CODE}
            error={Boolean(codeError)}
            value={formatIdentifierCodeForDisplay(values.code)}
            onChangeText={(code) => {
              change({ code })
              onCodeChange()
            }}
            onBlur={() => onCodeEnd(values.code)}
            containerStyle={styles.field}
          />
        </View>
        <HangtagButton
          onRead={(code) => {
            change({ code })
            onCodeChange()
            onCodeEnd(code)
          }}
        />
      </View>
      <FieldNote isError={Boolean(codeError)}>{codeError ?? CODE_HINT}</FieldNote>
      <View style={[styles.row, styles.below]}>
        <ImageSection
          images={values.images}
          limit={PRODUCT_IMAGE_LIMIT}
          uploading={photo.uploading}
          onAdd={photo.pickImage}
          onRemove={(image) =>
            change({ images: values.images.filter(({ assetId }) => assetId !== image.assetId) })
          }
        />
        <View style={styles.category}>
          <ChoiceRow
            label="分类"
            value={category?.name ?? ''}
            placeholder={UNCATEGORIZED_CATEGORY_NAME}
            onPress={() => setChoosing(true)}
          />
        </View>
      </View>
      {isChoosing && (
        <CategoryDialog
          categories={categories}
          selectedId={values.categoryId}
          onChoose={(categoryId) => {
            change({ categoryId })
            setChoosing(false)
          }}
          onDismiss={() => setChoosing(false)}
        />
      )}
    </DetailCard>
  )
}

function HangtagButton({ onRead }: { readonly onRead: (code: string) => void }) {
  const isWanted = useHangtagCaptureEnabled()
  const [isReading, setReading] = useState(false)
  if (!isWanted || !canReadHangtags()) return null
  const read = async () => {
    setReading(true)
    const code = await captureHangtagCode()
    setReading(false)
    if (code) onRead(code)
  }
  return (
    <FieldButton
      icon="Camera"
      accessibilityLabel="拍吊牌填款号"
      disabled={isReading}
      onPress={read}
    />
  )
}

const LONGEST_CODE = 50
const CODE_HINT = '可以带上名称，如 A1002/雪纺衫'

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: Spacing.md },
  below: { marginTop: Spacing.md },
  // A code may have a name behind it, and needs the width.
  code: { flex: 1, minWidth: 0 },
  category: { flex: 1, minWidth: 0, justifyContent: 'center' },
  field: { marginBottom: 0 },
})
