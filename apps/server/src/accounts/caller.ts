/** Who a request comes from, as its token and the database say; nothing here is the device's own claim. */
export interface Caller {
  readonly userId: string
  readonly tenantId: string
  /** The shop that the request works in: one of the caller's own. */
  readonly shopId: string
  readonly isSuperAdmin: boolean
  /** Permission keys in that shop; "*" grants all. */
  readonly permissions: readonly string[]
  readonly permissionsByShop: Readonly<Record<string, readonly string[]>>
}
