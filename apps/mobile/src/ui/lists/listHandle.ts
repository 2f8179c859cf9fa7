import type { FlashListRef } from '@shopify/flash-list'

/** What screens do with a mounted list, whatever its rows hold. */
export type ListHandle = Omit<FlashListRef<unknown>, 'props' | 'scrollToItem'>

export interface ListHolder<Operation extends keyof ListHandle = keyof ListHandle> {
  readonly current: Pick<ListHandle, Operation> | null
}
