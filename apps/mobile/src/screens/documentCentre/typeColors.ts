/*
 * Pairs a main and a light colour with every document type, so that related types, such as a sale
 * and its receipt, look alike.
 */
import { Colors } from '../../ui/tokens'
import type { DocumentType } from './categories'

interface TypeColors {
  readonly main: string
  readonly light: string
}

const SALES = Colors.primary
const PURCHASE = Colors.success
const STOCK = Colors.tertiary
const GIVEN_BACK = { main: Colors.warning.main, light: Colors.status.warningLight }

/**
 * A type added to DocumentType won't compile until it has colours here.
 */
export const DOCUMENT_TYPE_COLORS: Readonly<Record<DocumentType, TypeColors>> = {
  sales: SALES,
  receipt: SALES,
  purchase: PURCHASE,
  payment: PURCHASE,
  purchaseReturn: { main: Colors.secondary.dark, light: Colors.status.successLight },
  salesReturn: GIVEN_BACK,
  expense: GIVEN_BACK,
  inventoryCheck: STOCK,
  inventoryTransfer: STOCK,
}
