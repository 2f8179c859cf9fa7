import { useEffect, useRef } from 'react'
import { PartnerHeaderSwitcher } from '../../../partners/pickers/PartnerHeaderSwitcher'
import type { PickedSupplier } from '../../../services/selectorResults'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { displayNameOf } from './supplier'

export interface SupplierHeaderSwitcherProps {
  readonly selectedSupplier: PickedSupplier | null | undefined
  readonly onOpenPicker: () => void
  readonly disabled?: boolean | undefined
  /** Asks for the supplier by itself, once. */
  readonly autoOpen?: boolean | undefined
}

export function SupplierHeaderSwitcher({
  selectedSupplier,
  onOpenPicker,
  disabled = false,
  autoOpen = false,
}: SupplierHeaderSwitcherProps) {
  const open = useLatestRef(onOpenPicker)
  const hasOpened = useRef(false)
  const opensNow = autoOpen && !disabled
  useEffect(() => {
    if (!opensNow || hasOpened.current) return
    hasOpened.current = true
    open.current()
  }, [opensNow, open])
  return (
    <PartnerHeaderSwitcher
      partnerKind="supplier"
      displayName={selectedSupplier ? displayNameOf(selectedSupplier.name) : undefined}
      onOpenPicker={onOpenPicker}
      disabled={disabled}
    />
  )
}
