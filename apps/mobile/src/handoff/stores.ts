/** Work on its way to the entry screens. It waits here until its screen is open, and ends with the session. */

import { z } from 'zod'
import { create } from 'zustand'
import type { PurchaseDraftHandoffData } from '../cart/purchaseDraft/handoff'
import type { SalesDraftHandoff } from '../cart/salesDraft/editor'
import { registerUserScopedStore } from '../services/session/userScopedStores'
import type {
  ExpenseHandoff,
  InventoryCheckHandoff,
  InventoryTransferHandoff,
  PaymentHandoff,
  PurchaseHandoff,
  PurchaseReturnHandoff,
  ReceiptHandoff,
  SalesExchangeHandoff,
  SalesHandoff,
} from './payloads'

export interface HandoffQueueState<Handoff> {
  /** Oldest first. */
  readonly queue: readonly Handoff[]
  readonly push: (handoff: Handoff) => void
  /** One that came out of this queue before. */
  readonly pushStored: (handoff: unknown) => void
  /** Each is handed out once. */
  readonly consumeAll: () => readonly Handoff[]
}

export interface HandoffSlotState<Item> {
  readonly item: Item | undefined
  /** A newer item takes the place of one that still waits. */
  readonly push: (item: Item) => void
  readonly peek: () => Item | undefined
  /** Once it is applied; what could not be applied stays for the next try. */
  readonly ack: () => void
}

export type HandoffQueueStore<Handoff> = ReturnType<typeof createHandoffQueueStore<Handoff>>

export const useSalesHandoffStore = createHandoffQueueStore<SalesHandoff>()
export const useSalesExchangeHandoffStore = createHandoffQueueStore<SalesExchangeHandoff>()
export const usePurchaseHandoffStore = createHandoffQueueStore<PurchaseHandoff>()
export const usePurchaseReturnHandoffStore = createHandoffQueueStore<PurchaseReturnHandoff>()
export const useReceiptHandoffStore = createHandoffQueueStore<ReceiptHandoff>()
export const usePaymentHandoffStore = createHandoffQueueStore<PaymentHandoff>()
export const useExpenseHandoffStore = createHandoffQueueStore<ExpenseHandoff>()
export const useInventoryCheckHandoffStore = createHandoffQueueStore<InventoryCheckHandoff>()
export const useInventoryTransferHandoffStore = createHandoffQueueStore<InventoryTransferHandoff>()

/** From the product form to the cart of purchases. */
export const useProductDraftHandoffStore = createHandoffSlotStore<PurchaseDraftHandoffData>()
/** From the product form to the cart of sales. */
export const useSalesProductDraftHandoffStore = createHandoffSlotStore<SalesDraftHandoff>()

interface ContinueModeState {
  readonly enabled: boolean
  readonly setEnabled: (enabled: boolean) => void
}

/** Whether the assistant goes on listening for goods of the order that it has opened. */
export const useSalesAiContinueModeStore = create<ContinueModeState>()((set) => ({
  enabled: false,
  setEnabled: (enabled) => set({ enabled }),
}))
registerUserScopedStore(() => useSalesAiContinueModeStore.getState().setEnabled(false))

export function createHandoffQueueStore<Handoff>() {
  const useStore = create<HandoffQueueState<Handoff>>()((set, get) => ({
    queue: [],
    push: (handoff) => set(({ queue }) => ({ queue: [...queue, handoff] })),
    pushStored: (stored) =>
      get().push(z.custom<Handoff>((value) => value instanceof Object).parse(stored)),
    consumeAll: () => {
      const { queue } = get()
      if (queue.length > 0) set({ queue: [] })
      return queue
    },
  }))
  registerUserScopedStore(() => void useStore.getState().consumeAll())
  return useStore
}

export function createHandoffSlotStore<Item>() {
  const useStore = create<HandoffSlotState<Item>>()((set, get) => ({
    item: undefined,
    push: (item) => set({ item }),
    peek: () => get().item,
    ack: () => set({ item: undefined }),
  }))
  registerUserScopedStore(() => useStore.getState().ack())
  return useStore
}
