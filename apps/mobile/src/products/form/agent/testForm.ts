/** For tests: the form of a new product as its agent sees it. */

import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import { vi } from 'vitest'
import { prepareAttributes } from '../../../cart/ui/attributes/creation'
import { openTestScreen } from '../../../platform/testScreen'
import { startOfNewProduct } from '../formStart'
import { useProductForm } from '../useProductForm'
import { buildProductDraftSnapshot, type ProductDraftAgentPorts } from './draftSnapshot'

const OWNER = { permissions: ['*'], labels: DEFAULT_SPEC_AXIS_LABELS }

interface TestForm extends Pick<ProductDraftAgentPorts, 'screenId' | 'categories'> {
  readonly code?: string
  readonly canSeeCost?: boolean
}

export async function openTestForm({
  screenId,
  categories,
  code = '',
  canSeeCost = true,
}: TestForm) {
  const mode = screenId === 'salesDraft' ? 'sales-draft' : 'purchase-draft'
  const start = startOfNewProduct({ mode, initialProductCode: code })
  const screen = openTestScreen(() => useProductForm(start, 'catalog-create'))
  const form = await screen.until(() => true)
  const save = vi.fn(async () => true)
  const getSnapshot = () =>
    buildProductDraftSnapshot({
      screenId,
      form: { ...form, canSeeCost },
      categories,
      setCode: (typed) => form.change({ code: typed }),
      scanBarcode: async () => '6901234567892',
      captureCode: undefined,
      saveLabel: '保存并返回',
      save,
      onCreateAttributes: (requests) => prepareAttributes(OWNER, requests),
    })
  return { getSnapshot, save, typed: () => form.readForSaving() }
}
