/** A card whose payload has been checked. */
export interface ShownCard<Payload> {
  readonly card: { readonly title: string; readonly payload: Payload }
}
